import { historyKey } from './keys'
import { isTypedIn } from './isTypedIn'

/**
 * The browser's undo reverts the last typed text, even in a field that was left long ago. Limits it to the field that
 * the user is typing in.
 */
export function keepUndoInField(): void {
  addEventListener(
    'keydown',
    (event) => {
      if (historyKey(event) && !isTypedIn(event.target)) event.preventDefault()
    },
    true,
  )
  // When everything typed in this field is undone, the browser would go on in another one.
  addEventListener('beforeinput', (event) => {
    if (event.inputType.startsWith('history') && event.target !== document.activeElement)
      event.preventDefault()
  })
}
