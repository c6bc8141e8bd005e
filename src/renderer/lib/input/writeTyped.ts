let typed = false

/** Runs a change that saves typed text. No question may hold back such a change, or the text could be lost. */
export function writeTyped(write: () => void): void {
  const before = typed
  typed = true
  try {
    write()
  } finally {
    typed = before
  }
}

/** Whether the change that is running saves typed text. */
export const isWritingTyped = () => typed
