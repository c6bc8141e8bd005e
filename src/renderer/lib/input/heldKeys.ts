/**
 * While Enter or Space is held down, it reaches whatever has the focus by then. If the first press has moved the focus,
 * such as into a dialog or to the name of a new row, the key must not press that as well. Only in long texts it goes on,
 * where holding Enter down adds empty lines. Returns a function that stops this.
 */
export function dropHeldKeys(): () => void {
  /** The key that is held down, and where it was pressed. */
  let held: { key: string; target: EventTarget | null } | undefined
  const isLongText = (target: EventTarget | null) => target instanceof HTMLTextAreaElement
  const press = (event: KeyboardEvent) => {
    const { key, repeat, target } = event
    if (key !== 'Enter' && key !== ' ') return
    // WebKit may mark the first press as repeated: with some input methods, and after a file dialog.
    if (!repeat || held?.key !== key) held = { key, target }
    else if (target !== held.target && !(isLongText(held.target) && isLongText(target))) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
  }
  const release = ({ key }: KeyboardEvent) => {
    if (key === held?.key) held = undefined
  }
  /** The key may be released in another window, such as a file dialog. */
  const leave = () => (held = undefined)
  addEventListener('keydown', press, true)
  addEventListener('keyup', release, true)
  addEventListener('blur', leave)
  return () => {
    removeEventListener('keydown', press, true)
    removeEventListener('keyup', release, true)
    removeEventListener('blur', leave)
  }
}
