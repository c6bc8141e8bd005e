import { writesAnswered } from './api'

/**
 * When the window closes, whoever holds something unsaved hears "pagehide" and saves it at once. Fields write what was
 * typed when they lose the focus, so they are the first. A native window that closes sends the event itself and waits,
 * out of sight, for the answer "nuvra-saved"; a browser does not wait.
 */
export function saveBeforeLeaving(): void {
  addEventListener(
    'pagehide',
    (event) => {
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
      event.preventDefault()
      void writesAnswered().then(() => dispatchEvent(new Event('nuvra-saved')))
    },
    { capture: true },
  )
}
