/** The width of the fade behind which further columns follow. */
const FADE = 24

/**
 * Scrolls the table until the cell around an editor is in view, clear of the name that stays. The change before may have
 * sorted its row to another place, or is about to.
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
  // What is wider than the table begins in view.
  else if (right > view.right && right - left < view.width)
    box.scrollLeft += Math.min(right - view.right + FADE, room)
}
