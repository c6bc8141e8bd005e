import { takesText } from './input/keys'
import { writesAnswered } from './server/api'

let closing = false

/** From the first moment in which the window goes: nobody can be asked anything any more. */
export const isClosing = () => closing

/**
 * Before another page is shown. A field writes what was typed when it loses the focus, and one that goes with its page
 * never hears of that.
 */
export function leaveField(): void {
  const field = document.activeElement
  if (field instanceof HTMLElement && takesText(field) && field.closest('main, [data-panel]')) field.blur()
}

/**
 * When the window closes, whoever holds something unsaved hears "pagehide" and saves it at once. Fields write what was
 * typed when they lose the focus, so they are the first; those marked with `data-draft` keep it as it is until the next
 * start. A native window that closes sends the event itself and waits, out of sight, for the answer "nuvra-saved"; a
 * browser does not wait.
 */
export function saveBeforeLeaving(): void {
  addEventListener('pageshow', () => (closing = false))
  addEventListener('popstate', leaveField, true)
  addEventListener(
    'pagehide',
    (event) => {
      closing = true
      const field = document.activeElement
      if (field instanceof HTMLElement && !('draft' in field.dataset)) field.blur()
      event.preventDefault()
      // The screen hears of the last answer a moment later, and what is kept for a row then gets the row's new id.
      void writesAnswered().then(() => setTimeout(() => dispatchEvent(new Event('nuvra-saved'))))
    },
    { capture: true },
  )
}

/** How long a server may take to answer what a user who logs out has just changed. */
const SAVING_MS = 3_000

/** Saves what would be saved before leaving, and stays. */
export async function saveNow(): Promise<void> {
  dispatchEvent(new Event('pagehide'))
  const saved = writesAnswered().then(() => dispatchEvent(new Event('pageshow')))
  await Promise.race([saved, new Promise((resolve) => setTimeout(resolve, SAVING_MS))])
}
