let typed = false

/** Runs a change that writes what somebody has typed. Whatever else it brings up, those words are not to be dropped. */
export function writeTyped(write: () => void): void {
  const before = typed
  typed = true
  try {
    write()
  } finally {
    typed = before
  }
}

/** Whether the change that is being made writes what somebody has typed. */
export const isTyped = () => typed
