/**
 * While Enter or Space is held down, it reaches whatever has the focus by then. If the first press has moved the focus,
 * such as into a dialog or to the name of a new row, the key must not press that as well. Only in long texts it goes on,
 * where holding Enter down adds empty lines. Returns a function that stops this.
 */
export function dropHeldKeys(): () => void {
  let pressed: EventTarget | null = null
  const isLongText = (target: EventTarget | null) => target instanceof HTMLTextAreaElement
  const press = (event: KeyboardEvent) => {
    const { key, repeat, target } = event
    if (!repeat) pressed = target
    else if (
      target !== pressed &&
      (key === 'Enter' || key === ' ') &&
      !(isLongText(pressed) && isLongText(target))
    ) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
  }
  addEventListener('keydown', press, true)
  return () => removeEventListener('keydown', press, true)
}
