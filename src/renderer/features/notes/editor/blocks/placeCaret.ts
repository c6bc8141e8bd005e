import type { Caret } from './blockEdits'

/** What takes the focus for a block carries the block's id: its text or the first thing that can be done in it. */
export function placeCaret({ id, at }: Caret): void {
  const fields = document.querySelectorAll<HTMLElement>('[data-block]')
  const field = [...fields].find(({ dataset }) => dataset['block'] === id)
  // Left to itself, the focus would take a line at the edge to the middle of the window.
  field?.scrollIntoView({ block: 'nearest' })
  field?.focus()
  if (!(field instanceof HTMLTextAreaElement)) return
  const offset = at === 'end' ? field.value.length : at
  field.setSelectionRange(offset, offset)
}
