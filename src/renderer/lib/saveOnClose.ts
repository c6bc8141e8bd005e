import { takesText } from './input/keys'
import { whenWritesFinish } from './server/api'

let closing = false

/** Whether the window is closing, so that the user cannot be asked anything any more. */
export const isClosing = () => closing

/**
 * Blurs the focused field before another page is shown. Fields save their text on blur, and an unmounted field gets no
 * blur event.
 */
export function blurField(): void {
  const field = document.activeElement
  if (field instanceof HTMLElement && takesText(field) && field.closest('main, [data-panel]')) field.blur()
}

/**
 * Saves everything when the window closes: all code with unsaved data saves it on "pagehide". The focused field is
 * blurred first, since fields save their text on blur. A field with `data-draft` is not: its text is stored as a draft
 * for the next start.
 *
 * A native window dispatches "pagehide" itself when it is closed, and waits, hidden, for the event "nuvra-saved". A
 * browser does not wait.
 */
export function saveOnClose(): void {
  addEventListener('pageshow', () => (closing = false))
  addEventListener('popstate', blurField, true)
  addEventListener(
    'pagehide',
    (event) => {
      closing = true
      const field = document.activeElement
      if (field instanceof HTMLElement && !('draft' in field.dataset)) field.blur()
      event.preventDefault()
      // The interface handles the last response a moment later. Drafts that are stored for a new row then get its final
      // id.
      void whenWritesFinish().then(() => setTimeout(() => dispatchEvent(new Event('nuvra-saved'))))
    },
    { capture: true },
  )
}

/** How long to wait for the server, in ms, when the user signs out right after a change. */
const SAVING_MS = 3_000

/** Saves everything as if the window closed, but leaves it open. */
export async function saveNow(): Promise<void> {
  dispatchEvent(new Event('pagehide'))
  const saved = whenWritesFinish().then(() => dispatchEvent(new Event('pageshow')))
  await Promise.race([saved, new Promise((resolve) => setTimeout(resolve, SAVING_MS))])
}
