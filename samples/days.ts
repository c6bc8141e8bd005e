/** Days as "yyyy-MM-dd", counted on the calendar. In UTC no day is skipped and no midnight is missing. */

const two = (value: number) => String(value).padStart(2, '0')
const at = (day: string) => Date.parse(`${day}T00:00:00.000Z`)
const dayAt = (time: number) => new Date(time).toISOString().slice(0, 10)
const DAY = 86_400_000

export const isDay = (value: unknown): value is string =>
  typeof value === 'string' &&
  /^\d{4}-\d\d-\d\d$/.test(value) &&
  !Number.isNaN(at(value)) &&
  dayAt(at(value)) === value

export const addDays = (day: string, count: number) => dayAt(at(day) + count * DAY)

export const daysBetween = (from: string, to: string) => (at(to) - at(from)) / DAY

/** 0 is Sunday. */
export const weekdayOf = (day: string) => new Date(at(day)).getUTCDay()

/** The given day of a later month, or that month's last day where it is shorter. */
export function addMonths(day: string, count: number, dayOfMonth = Number(day.slice(8))): string {
  const first = new Date(at(`${day.slice(0, 8)}01`))
  first.setUTCMonth(first.getUTCMonth() + count)
  const last = new Date(first)
  last.setUTCMonth(last.getUTCMonth() + 1, 0)
  return `${dayAt(first.getTime()).slice(0, 8)}${two(Math.min(dayOfMonth, last.getUTCDate()))}`
}

/** The instant at which the clock here shows a time of a day, as an ISO 8601 text in UTC. */
export function instant(day: string, time: string): string {
  const [year, month, date] = day.split('-').map(Number)
  const [hour, minute] = time.split(':').map(Number)
  return new Date(year ?? 0, (month ?? 1) - 1, date, hour, minute).toISOString()
}
