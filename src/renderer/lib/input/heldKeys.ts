import { takesText } from './keys'

/**
 * While Enter or Space is held down, it reaches whatever has the focus by then. If the first press has moved the focus,
 * such as into a menu or to the next list item, the key must not press that as well.
 */
export function dropHeldKeys(): void {
  let pressed: EventTarget | null = null
  const press = (event: KeyboardEvent) => {
    const { key, repeat, target } = event
    if (!repeat) pressed = target
    else if (target !== pressed && (key === 'Enter' || key === ' ') && !takesText(target)) {
      event.preventDefault()
      event.stopPropagation()
    }
  }
  addEventListener('keydown', press, true)
}
