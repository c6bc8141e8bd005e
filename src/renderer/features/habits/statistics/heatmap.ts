import { formatDate } from '@/lib/dates'

/** The levels of the colour scale. Each begins with the share `from`. */
export const LEVELS = [
  { from: 0, label: 'Nothing logged' },
  { from: 0.001, label: 'Up to a quarter' },
  { from: 0.26, label: 'Up to a half' },
  { from: 0.51, label: 'Up to three quarters' },
  { from: 0.76, label: 'Everything due' },
] as const

export const levelOf = (fraction: number) => LEVELS.findLastIndex(({ from }) => from <= fraction)
export const levelInk = (level: number) => `var(--heat-${level})`

const CELL_MIN = 10
const CALENDAR_MAX = 26
const FLOW_MAX = 44
const FLOW_TARGET = 30
/** The width of the weekday letters and of the gap after them, in px. */
export const WEEKDAYS_WIDTH = 22

const gapOf = (cell: number) => Math.max(2, Math.round(cell / 7))

interface Grid {
  columns: number
  cell: number
  gap: number
}

/** From this many weeks on, each column is a week. */
export const CALENDAR_WEEKS = 27

/** One column for each week. */
export function calendarLayout(width: number, weeks: number): Grid {
  const cell =
    width === 0 || weeks === 0
      ? 12
      : Math.min(Math.max(Math.floor((width - WEEKDAYS_WIDTH) / weeks) - 3, CELL_MIN), CALENDAR_MAX)
  return { columns: weeks, cell, gap: gapOf(cell) }
}

/** Returns rows of equal length that fill the width. Their number is chosen so that the cells are about 30 px wide. */
export function flowLayout(width: number, count: number): Grid {
  if (width === 0) return { columns: 10, cell: FLOW_TARGET, gap: gapOf(FLOW_TARGET) }
  const inRows = (rows: number): Grid => {
    const columns = Math.ceil(count / rows)
    // The gap is a seventh of a cell.
    const gap = Math.max(2, width / (8 * columns - 1))
    return { columns, cell: (width - gap * (columns - 1)) / columns, gap }
  }
  let best = inRows(1)
  for (let rows = 2; best.cell < FLOW_TARGET && rows <= count; rows += 1) {
    const next = inRows(rows)
    if (next.cell - FLOW_TARGET > FLOW_TARGET - best.cell) break
    best = next
  }
  const cell = Math.min(Math.max(best.cell, CELL_MIN), FLOW_MAX)
  return { ...best, cell, gap: Math.min(best.gap, Math.max(2, cell / 7)) }
}

/**
 * Returns the month as the label of a week, if it is the first one that begins in this month. The first column has no
 * label if the second one has one, since there is no room for both.
 */
export function monthChange(weeks: readonly (readonly string[])[], index: number): string {
  const nameOf = (week: number) => formatDate(weeks[week]?.[0], 'MMM')
  const name = nameOf(index)
  const isNew = name !== nameOf(index === 0 ? 1 : index - 1)
  return isNew === index > 0 ? name : ''
}
