import { historyKey } from './keys'
import { isTypedIn } from './typedIn'

/**
 * The browser's undo goes for the last text, wherever that is, and would change a field that was left long ago. It is
 * kept to the field that is being typed in.
 */
export function keepUndoInField(): void {
  addEventListener(
    'keydown',
    (event) => {
      if (historyKey(event) && !isTypedIn(event.target)) event.preventDefault()
    },
    true,
  )
  // All that was typed there may be taken back by now.
  addEventListener('beforeinput', (event) => {
    if (event.inputType.startsWith('history') && event.target !== document.activeElement)
      event.preventDefault()
  })
}
