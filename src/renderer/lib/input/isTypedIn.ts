import { takesText } from './keys'

/** The field in which something was typed since it took the focus. */
let typed: EventTarget | null = null

addEventListener('input', ({ target }) => (typed = target), true)
addEventListener(
  'focusout',
  ({ target }) => {
    // If the field is still the active element, only the window has lost the focus.
    if (document.activeElement !== target) typed = null
  },
  true,
)

/** Whether something was typed in a field since it took the focus. If so, the browser's undo works in it. */
export const isTypedIn = (target: EventTarget | null) => takesText(target) && typed === target
