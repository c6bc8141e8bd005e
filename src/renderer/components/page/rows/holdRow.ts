import { scrollersAround } from '@/lib/input/drag'
import { focusedByKey } from '@/lib/input/focusedByKey'

/**
 * Keeps a row where it stands in the window while its details open or close beside the page, whose other parts then
 * take more lines or fewer.
 */
export function holdRow(id: string): void {
  const name = CSS.escape(id)
  const find = () => document.querySelector(`main :is([data-row-id="${name}"], [data-event="${name}"])`)
  const row = find()
  const boxes = row ? scrollersAround(row, 'y') : []
  const page = boxes.pop()
  if (!row || !page) return
  // In a table that scrolls by itself, the row keeps its place there.
  const box = boxes.pop()
  const topOf = () => (box ?? find())?.getBoundingClientRect().top
  const top = topOf()
  const view = page.getBoundingClientRect()
  const { top: start, bottom: end } = row.getBoundingClientRect()
  if (top === undefined || end <= view.top || start >= view.bottom) return

  const hold = () => {
    page.scrollTop += (topOf() ?? top) - top
    // An edit may have moved it within its table or grid, out of the sight of the keys that go on there.
    const next = document.activeElement
    if (box?.contains(next) && focusedByKey(next))
      next?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }
  // It hears of the new sizes before they are painted, and after all that lays itself out by them.
  const observer = new ResizeObserver(hold)
  observer.observe(row)
  requestAnimationFrame(() => requestAnimationFrame(() => observer.disconnect()))
}
