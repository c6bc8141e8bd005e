import { scrollersAround } from '@/lib/input/drag'
import { focusedByKey } from '@/lib/input/focusedByKey'

/**
 * Keeps a row in its place on screen while its details open or close beside the page: the page gets another width, so
 * the content above the row may get another height.
 */
export function keepRowInPlace(id: string): void {
  const name = CSS.escape(id)
  const find = () => document.querySelector(`main :is([data-row-id="${name}"], [data-event="${name}"])`)
  const row = find()
  const boxes = row ? scrollersAround(row, 'y') : []
  const page = boxes.pop()
  if (!row || !page) return
  // A table that scrolls by itself is kept in place as a whole.
  const box = boxes.pop()
  const topOf = () => (box ?? find())?.getBoundingClientRect().top
  const top = topOf()
  const view = page.getBoundingClientRect()
  const { top: start, bottom: end } = row.getBoundingClientRect()
  if (top === undefined || end <= view.top || start >= view.bottom) return

  const hold = () => {
    page.scrollTop += (topOf() ?? top) - top
    // An edit may have moved the focused element out of view within its table or grid.
    const next = document.activeElement
    if (box?.contains(next) && focusedByKey(next))
      next?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }
  // Runs before the new layout is painted, and after older observers, which may change the layout as well.
  const observer = new ResizeObserver(hold)
  observer.observe(row)
  requestAnimationFrame(() => requestAnimationFrame(() => observer.disconnect()))
}
