import { takesText } from './keys'

/** The field in which something was typed since it took the focus. */
let typed: EventTarget | null = null

addEventListener('input', ({ target }) => (typed = target), true)
addEventListener(
  'focusout',
  ({ target }) => {
    // Another window may have the keyboard for a while.
    if (document.activeElement !== target) typed = null
  },
  true,
)

/** Whether a field has an undo of its own at this moment: the browser's, for what was typed since it took the focus. */
export const isTypedIn = (target: EventTarget | null) => takesText(target) && typed === target
