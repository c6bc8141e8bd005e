/*
 * Reads the cells and rows from the DOM on each key press, so it needs no list that must be kept
 * in step with the table.
 */
import type { KeyboardEvent } from 'react'
import { showCell } from '@/components/table/cells/showCell'

const DAY = '[data-day]'

/** Moves the focus with the arrow keys: left and right between days, up and down between habits. */
export function moveAmongDays(event: KeyboardEvent<HTMLElement>): void {
  const from = event.target instanceof HTMLElement && event.target.matches(DAY) ? event.target : null
  const row = from?.closest('[role=row]')
  if (!from || !row || event.altKey || event.ctrlKey || event.metaKey) return
  const days = [...row.querySelectorAll<HTMLElement>(DAY)]
  const rows = [...event.currentTarget.querySelectorAll('[role=row][data-row-id]')]
  const at = days.indexOf(from)
  // Keeps the position within the row; above the first or below the last habit, the result is
  // undefined.
  const inRow = (step: number) => rows[rows.indexOf(row) + step]?.querySelectorAll<HTMLElement>(DAY)[at]
  const keys: Readonly<Record<string, () => HTMLElement | undefined>> = {
    ArrowLeft: () => days[at - 1],
    ArrowRight: () => days[at + 1],
    ArrowUp: () => inRow(-1),
    ArrowDown: () => inRow(1),
    Home: () => days[0],
    End: () => days.at(-1),
  }
  const find = keys[event.key]
  if (!find) return
  // Comes before the search, so that an arrow key at the edge doesn't scroll the page instead.
  event.preventDefault()
  const next = find()
  if (!next) return
  showCell(next)
  next.focus({ preventScroll: true })
  next.scrollIntoView({ block: 'nearest', inline: 'nearest' })
}
