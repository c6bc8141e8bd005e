/** Days as "yyyy-MM-dd", counted on the calendar. In UTC no day is skipped and no midnight is missing. */

const two = (value: number) => String(value).padStart(2, '0')
const dayAt = (time: number) => new Date(time).toISOString().slice(0, 10)
const DAY = 86_400_000

export function isDay(value: unknown): value is string {
  if (typeof value !== 'string' || !/^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/.test(value)) return false
  const date = Number(value.slice(8))
  // Some engines let 30 February lead on into March.
  return date <= 28 || new Date(value).getUTCDate() === date
}

export const addDays = (day: string, count: number) => dayAt(Date.parse(day) + count * DAY)

export const daysBetween = (from: string, to: string) => (Date.parse(to) - Date.parse(from)) / DAY

/** 0 is Sunday. */
export const weekdayOf = (day: string) => new Date(day).getUTCDay()

/** The given day of a later month, or that month's last day where it is shorter. */
export function addMonths(day: string, count: number, dayOfMonth = Number(day.slice(8))): string {
  const first = new Date(`${day.slice(0, 8)}01`)
  first.setUTCMonth(first.getUTCMonth() + count)
  const last = new Date(first)
  last.setUTCMonth(last.getUTCMonth() + 1, 0)
  return `${dayAt(first.getTime()).slice(0, 8)}${two(Math.min(dayOfMonth, last.getUTCDate()))}`
}

/** The day that the calendar here shows at an instant. */
export const localDay = (date: Date) =>
  `${String(date.getFullYear()).padStart(4, '0')}-${two(date.getMonth() + 1)}-${two(date.getDate())}`

/**
 * The instant at which the clock here shows a minute of a day: midnight where it exists. Minutes past the day's end
 * lead on into the next one.
 */
export function localTime(day: string, minute = 0): Date {
  const [year = 0, month = 1, date] = day.split('-').map(Number)
  const time = new Date(0)
  time.setFullYear(year, month - 1, date)
  time.setHours(0, minute, 0, 0)
  return time
}
