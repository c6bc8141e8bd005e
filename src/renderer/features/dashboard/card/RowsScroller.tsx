import type { ComponentProps, KeyboardEvent } from 'react'
import { WidgetScroller } from './WidgetScroller'

const ROWS = '[data-widget-row], li'
const CONTROLS = ':is(button, a, input):not(:disabled)'

const controlsIn = (list: HTMLElement) =>
  [...list.querySelectorAll(ROWS)]
    .map((row) => [...row.querySelectorAll<HTMLElement>(CONTROLS)])
    .filter(({ length }) => length > 0)

function handleKey(event: KeyboardEvent<HTMLElement>) {
  const { key, shiftKey, currentTarget: list, target } = event
  if (target === list || event.altKey || event.ctrlKey || event.metaKey) return
  if (key === 'Tab') {
    // From this edge, the browser itself moves the focus to the next control outside of the list.
    const edges = list.querySelectorAll<HTMLElement>('[data-edge]')
    edges[shiftKey ? 0 : edges.length - 1]?.focus({ preventScroll: true })
    return
  }
  const rows = controlsIn(list)
  const at = rows.findIndex((controls) => controls.includes(target as HTMLElement))
  const row = rows[at]
  if (!row || shiftKey) return
  const index = row.indexOf(target as HTMLElement)
  const other = { ArrowUp: rows[at - 1], ArrowDown: rows[at + 1] }[key]
  const next =
    other?.[Math.min(index, other.length - 1)] ??
    { ArrowLeft: row[index - 1], ArrowRight: row[index + 1] }[key]
  if (next) {
    event.preventDefault()
    next.focus()
  } else if (key === 'Home' || key === 'End') {
    event.preventDefault()
    list.scrollTop = key === 'Home' ? 0 : list.scrollHeight
    // The rows at this end are rendered only after the list has scrolled.
    requestAnimationFrame(() =>
      controlsIn(list)
        .at(key === 'Home' ? 0 : -1)?.[0]
        ?.focus(),
    )
  }
}

/**
 * A list whose rows have controls. Tab stops in it only once; the arrow keys move between the rows and within a row.
 */
export const RowsScroller = ({ children, ...props }: ComponentProps<typeof WidgetScroller>) => (
  <WidgetScroller {...props} onKeyDown={handleKey}>
    <span data-edge tabIndex={-1} />
    {children}
    <span data-edge tabIndex={-1} />
  </WidgetScroller>
)
