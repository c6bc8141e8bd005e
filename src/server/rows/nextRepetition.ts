import { addDays, addMonths, daysBetween, isDay } from '../../shared/days.ts'

export interface Recurrence {
  every?: unknown
  interval?: unknown
  /** The day of the month on which a monthly task repeats, if the month is long enough. */
  day?: unknown
}

interface Repeating {
  due_date?: unknown
  reminders?: unknown
  recurrence: Recurrence
}

const UNITS = new Map<unknown, { months?: number; days: number }>([
  ['day', { days: 1 }],
  ['week', { days: 7 }],
  ['month', { months: 1, days: 31 }],
  ['year', { months: 12, days: 366 }],
])

const dayOfMonth = (day: string) => Number(day.slice(8))

/**
 * Returns the day of the month on which the task repeats: a task of 31 January is next due on the last day of February,
 * then on 31 March. If the user has moved the task, its new day counts.
 */
function anchor(day: string, wanted: unknown): number {
  const own = dayOfMonth(day)
  const shortened = typeof wanted === 'number' && wanted > own && addMonths(day, 0, wanted) === day
  return shortened ? Math.floor(wanted) : own
}

/**
 * Returns the next due day and reminders of a repeating task: one interval later, or as many as it takes to reach
 * today. Null if there is no next time.
 */
export function nextRepetition({ due_date, reminders, recurrence }: Repeating, today: string) {
  const unit = UNITS.get(recurrence.every)
  if (!unit) return null
  const moments = (reminders as string[]).filter((moment) => isDay(moment.slice(0, 10)))
  const from = isDay(due_date) ? due_date : moments[0]?.slice(0, 10)
  if (from === undefined) return {}

  // `Number` throws for some objects.
  const requested = typeof recurrence.interval === 'object' ? 1 : Number(recurrence.interval)
  const interval = Math.min(Math.max(Math.round(requested) || 1, 1), 365)
  const { months, days } = unit
  const day = anchor(from, recurrence.day)
  const step = (count: number) =>
    months ? addMonths(from, count * interval * months, day) : addDays(from, count * interval * days)

  // Begins near today, since a very old task would take long to catch up step by step.
  let count = Math.max(1, Math.floor(daysBetween(from, today) / (interval * days)))
  while (isDay(step(count)) && step(count) < today) count++
  const next = step(count)
  if (!isDay(next)) return null

  const shift = daysBetween(from, next)
  return {
    ...(isDay(due_date) && { due_date: next }),
    reminders: moments.map((moment) => addDays(moment.slice(0, 10), shift) + moment.slice(10)),
    ...(months && day !== dayOfMonth(next) && { recurrence: { ...recurrence, day } }),
  }
}
