import { takesText } from './keys'

/**
 * While Enter or Space is held down, it reaches whatever has the focus by then. If the first press has moved the focus,
 * such as into a menu or to the name of a new row, the key must not press that as well. Only between text fields it
 * goes on: holding Enter down adds empty lines.
 */
export function dropHeldKeys(): void {
  let pressed: EventTarget | null = null
  const press = (event: KeyboardEvent) => {
    const { key, repeat, target } = event
    if (!repeat) pressed = target
    else if (
      target !== pressed &&
      (key === 'Enter' || key === ' ') &&
      !(takesText(pressed) && takesText(target))
    ) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
  }
  addEventListener('keydown', press, true)
}
