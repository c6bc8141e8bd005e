const SAVE_DELAY = 600
/** While the user types without a pause, the draft is saved at least this often. */
const MAX_DELAY = 3000
const RETRY_DELAY = 10_000

/** Debounces the saving of a draft. */
export function createSaveTimer(save: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  /** When the oldest unsaved edit was made. */
  let firstEditAt: number | undefined

  function set(delay: number) {
    clearTimeout(timer)
    timer = setTimeout(save, delay)
  }
  return {
    isSet: () => timer !== undefined,
    /** Call this after every edit. */
    schedule() {
      firstEditAt ??= Date.now()
      set(Math.min(SAVE_DELAY, firstEditAt + MAX_DELAY - Date.now()))
    },
    retry: () => set(RETRY_DELAY),
    flush: () => set(0),
    clear() {
      clearTimeout(timer)
      timer = firstEditAt = undefined
    },
  }
}
