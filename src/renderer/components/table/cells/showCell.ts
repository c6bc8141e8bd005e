/** The width of `.dt-fade`, in px. */
const FADE = 24

/**
 * Scrolls the cell of an editor into view, clear of the sticky name column. Scrolls to the row again in the next frame,
 * since the previous edit may only then sort it to another place.
 */
export function showCell(editor: Element | null): void {
  const cell = editor?.closest('.dt-cell')
  const showRow = () => cell?.closest('[data-row-id]')?.scrollIntoView({ block: 'nearest' })
  showRow()
  requestAnimationFrame(showRow)
  const grid = cell?.closest<HTMLElement>('.dt-grid')
  const box = grid?.parentElement
  if (!cell || !box || cell.matches('.dt-name')) return
  const name = grid.dataset['sticky'] ? (cell.parentElement?.querySelector('.dt-name')?.clientWidth ?? 0) : 0
  const view = box.getBoundingClientRect()
  const { left, right } = cell.getBoundingClientRect()
  const room = left - view.left - name
  if (room < 0) box.scrollLeft += room
  // A cell that is wider than the table shows its left end.
  else if (right > view.right && right - left < view.width)
    box.scrollLeft += Math.min(right - view.right + FADE, room)
}
