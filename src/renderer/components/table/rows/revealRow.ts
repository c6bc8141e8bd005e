import type { TableFrame } from './frame'
import { startOf } from './rowPlaces'

/** Under the last row stands the button that adds one, often the next thing to be pressed. */
const FOOTER = 44

/** Scrolls a row to the nearest edge of the view, the row being drawn or not. */
export function revealRow({ scroller: box, drawnRef }: TableFrame, id: string, covered: number): void {
  const rows = drawnRef.current
  const index = rows?.places.ids.indexOf(id) ?? -1
  if (!rows || !box || index < 0) return
  const view = box.getBoundingClientRect()
  const top = rows.body.getBoundingClientRect().top - view.top + startOf(rows.places, index)
  const last = index === rows.places.ids.length - 1
  const bottom = top + rows.places.rowHeight + (last ? FOOTER : 0)
  if (top < covered) box.scrollTop += top - covered
  else if (bottom > box.clientHeight) box.scrollTop += bottom - box.clientHeight
  // The table itself may stand outside of the page's view.
  requestAnimationFrame(() => {
    const row = rows.body.querySelector(`[data-row-id="${CSS.escape(id)}"]`)
    row?.scrollIntoView({ block: 'nearest' })
    // Browsers take what was scrolled to for the place where Tab goes on, also from a field of the row's panel.
    const field = document.activeElement
    if (field?.closest('[data-panel]')) field.scrollIntoView({ block: 'nearest' })
  })
}
