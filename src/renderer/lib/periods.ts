import { addDays, addMonths, asDateOnly, formatDate, formatDayDate, startOfMonth, todayISO } from './dates'

/** The length of a period. Its position is given by an anchor, which is any day in it. */
export type Period = 'day' | 'month' | 'year' | 'all'

export const PERIODS: readonly { id: Period; label: string }[] = [
  { id: 'day', label: 'Day' },
  { id: 'month', label: 'Month' },
  { id: 'year', label: 'Year' },
  { id: 'all', label: 'All time' },
]

/** The first and the last day of a period, or null for all time. */
export interface PeriodSpan {
  start: string | null
  end: string | null
}

const ALL_TIME: PeriodSpan = { start: null, end: null }

/** Returns a valid anchor: the first day for a month ("2026-03"), and today for everything that is not a day. */
export const normalizeAnchor = (anchor: string | null | undefined): string =>
  asDateOnly(anchor?.length === 7 ? `${anchor}-01` : anchor) ?? todayISO()

export function periodRange(period: Period, anchor: string): PeriodSpan {
  const day = normalizeAnchor(anchor)
  if (period === 'all') return ALL_TIME
  if (period === 'day') return { start: day, end: day }
  const year = day.slice(0, 4)
  if (period === 'year') return { start: `${year}-01-01`, end: `${year}-12-31` }
  const start = startOfMonth(day)
  return { start, end: addDays(addMonths(start, 1), -1) }
}

/** Moves the anchor by `delta` periods. A day that the new month does not have becomes its last day. */
export function stepAnchor(period: Period, anchor: string, delta: number): string {
  const day = normalizeAnchor(anchor)
  if (period === 'all') return day
  return period === 'day' ? addDays(day, delta) : addMonths(day, period === 'year' ? 12 * delta : delta)
}

export const previousRange = (period: Period, anchor: string): PeriodSpan =>
  periodRange(period, stepAnchor(period, anchor, -1))

/** An empty day counts as earlier than all others. */
export const inSpan = (day: string, { start, end }: PeriodSpan): boolean =>
  (start === null || day >= start) && (end === null || day <= end)

/** "March 2026" */
export function periodLabel(period: Period, anchor: string): string {
  const day = normalizeAnchor(anchor)
  if (period === 'all') return 'All time'
  if (period === 'day') return formatDayDate(day)
  return formatDate(day, period === 'year' ? 'yyyy' : 'MMMM yyyy')
}

/** "in March 2026" */
export function periodPhrase(period: Period, anchor: string): string {
  if (period === 'all') return 'over all time'
  return `${period === 'day' ? 'on' : 'in'} ${periodLabel(period, anchor)}`
}
