/**
 * Arithmetic on days, which are texts such as "2026-03-10". It runs in UTC: in other time zones some midnights, and
 * even whole days, do not exist.
 */

const twoDigits = (value: number) => String(value).padStart(2, '0')
const dayAt = (time: number) => new Date(time).toISOString().slice(0, 10)
const DAY = 86_400_000

export function isDay(value: unknown): value is string {
  if (typeof value !== 'string' || !/^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/.test(value)) return false
  const date = Number(value.slice(8))
  // Some engines read 30 February as 2 March instead of rejecting it.
  return date <= 28 || new Date(value).getUTCDate() === date
}

export const addDays = (day: string, count: number) => dayAt(Date.parse(day) + count * DAY)

export const daysBetween = (from: string, to: string) => (Date.parse(to) - Date.parse(from)) / DAY

/** 0 is Sunday. */
export const weekdayOf = (day: string) => new Date(day).getUTCDay()

/** Returns `dayOfMonth` in the month that is `count` months later, or the last day of that month if it is shorter. */
export function addMonths(day: string, count: number, dayOfMonth = Number(day.slice(8))): string {
  const first = new Date(`${day.slice(0, 8)}01`)
  first.setUTCMonth(first.getUTCMonth() + count)
  const last = new Date(first)
  last.setUTCMonth(last.getUTCMonth() + 1, 0)
  return `${dayAt(first.getTime()).slice(0, 8)}${twoDigits(Math.min(dayOfMonth, last.getUTCDate()))}`
}

/** The day of `date` in the local time zone. */
export const localDay = (date: Date) =>
  `${String(date.getFullYear()).padStart(4, '0')}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`

/**
 * The instant at which the local clock shows the given minute of the day. Where a clock change skips midnight, the day
 * begins later. Minutes beyond the end of the day continue into the next one.
 */
export function localTime(day: string, minute = 0): Date {
  const [year = 0, month = 1, date] = day.split('-').map(Number)
  const time = new Date(0)
  time.setFullYear(year, month - 1, date)
  time.setHours(0, minute, 0, 0)
  return time
}
