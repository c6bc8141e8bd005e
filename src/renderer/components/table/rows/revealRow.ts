import type { TableFrame } from './tableFrame'
import { startOf } from './rowPlaces'

/**
 * The height of the button that adds a row, in px. It is below the last row, and is shown together with it, since it is
 * often used next.
 */
const FOOTER = 44

/** Scrolls a row into view, whether it is rendered or not. The header covers the top `covered` px of the view. */
export function revealRow({ scroller: box, renderedRowsRef }: TableFrame, id: string, covered: number): void {
  const rows = renderedRowsRef.current
  const index = rows?.places.ids.indexOf(id) ?? -1
  if (!rows || !box || index < 0) return
  const view = box.getBoundingClientRect()
  const top = rows.body.getBoundingClientRect().top - view.top + startOf(rows.places, index)
  const last = index === rows.places.ids.length - 1
  const bottom = top + rows.places.rowHeight + (last ? FOOTER : 0)
  if (top < covered) box.scrollTop += top - covered
  else if (bottom > box.clientHeight) box.scrollTop += bottom - box.clientHeight
  // The page may have to scroll as well, to show the table itself.
  requestAnimationFrame(() => {
    const row = rows.body.querySelector(`[data-row-id="${CSS.escape(id)}"]`)
    row?.scrollIntoView({ block: 'nearest' })
    // After `scrollIntoView`, browsers let Tab continue from the row, even if a field in the row's panel has the focus.
    // Scrolling to the field corrects this.
    const field = document.activeElement
    if (field?.closest('[data-panel]')) field.scrollIntoView({ block: 'nearest' })
  })
}
