import type { Caret } from './blockEdits'

/** Focuses the element whose `data-block` is the id of the block: its text field or its first control. */
export function placeCaret({ id, at }: Caret): void {
  const fields = document.querySelectorAll<HTMLElement>('[data-block]')
  const field = [...fields].find(({ dataset }) => dataset['block'] === id)
  // Otherwise `focus` would scroll a line at the edge to the middle of the window.
  field?.scrollIntoView({ block: 'nearest' })
  field?.focus()
  if (!(field instanceof HTMLTextAreaElement)) return
  const offset = at === 'end' ? field.value.length : at
  field.setSelectionRange(offset, offset)
}
