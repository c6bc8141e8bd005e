import { addDays, asDateOnly, daysBetween, type DayLike } from '@/lib/dates'
import { inSpan } from '@/lib/periods'

/** Rolling periods: a month is the last 30 days including today, not a calendar month. */
export const STATS_PERIODS = [
  { id: 'week', label: 'This week', days: 7 },
  { id: 'month', label: 'This month', days: 30 },
  { id: 'year', label: 'This year', days: 365 },
  { id: 'all', label: 'All time', days: null },
] as const

/** The days that are measured. Without a start it is the whole past. Future days never count. */
export interface Range {
  start: string | null
  end: string
}

export function rangeOf(periodId: string, today: string): Range {
  const { days } = STATS_PERIODS.find(({ id }) => id === periodId) ?? STATS_PERIODS[1]
  return { start: days && addDays(today, 1 - days), end: today }
}

export function inRange(value: DayLike, range: Range): boolean {
  const day = asDateOnly(value)
  return day !== null && inSpan(day, range)
}

/** Returns the number of days in a range. Without a start, it begins on `first`, the first day with data. */
export function daysIn({ start, end }: Range, first: string | null): number {
  const from = start ?? first
  return from === null ? 0 : Math.max(1, daysBetween(from, end) + 1)
}

/** Returns the day that occurs most often, the latest one if there are several. */
export function busiestDay(values: readonly DayLike[]): { day: string; count: number } | null {
  const counts = new Map<string, number>()
  for (const value of values) {
    const day = asDateOnly(value)
    if (day !== null) counts.set(day, (counts.get(day) ?? 0) + 1)
  }
  let busiest: { day: string; count: number } | null = null
  for (const [day, count] of counts) {
    const wins = !busiest || count > busiest.count || (count === busiest.count && day > busiest.day)
    if (wins) busiest = { day, count }
  }
  return busiest
}
