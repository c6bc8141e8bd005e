import { asDateOnly, momentAt } from '@/lib/dates'
import { parseTime } from '@/lib/time'

const YEAR_FIRST = /^(\d{4})(?:(\d\d)(\d\d)|\D{1,2}(\d\d?)\D{1,2}(\d\d?)\D?)$/
const DOTTED = /^(\d\d?)\.\s*(\d\d?)\.\s*(\d{4}|\d\d)\.?$/
/** Two digits at the end are a year only after a slash. After a dash they may be the day. */
const SLASHED = /^(\d\d?)([/-])(\d\d?)\2(\d{4}|(?<=\/)\d\d)$/
/** A weekday before a date in digits. */
const WEEKDAY = /^\p{L}+[.,]*\s+(?=\d+(?:[-./]\s?\d+){2})/u
const TIME = /[T\s,]+(\d\d?[:.]\d\d(?:[:.]\d\d)?(?!\d)|\d\d?(?=\s*[ap]\.?\s*m))(?:\s*([ap])\.?\s*m)?/i

/** Two digits stand for the nearest year. */
function yearOf(text: string): string {
  if (text.length === 4) return text
  const year = Number(text)
  return String(year + 100 * Math.round((new Date().getFullYear() - year) / 100))
}

const dayIn = (year = '', month: string | number = '', day = '') =>
  asDateOnly([yearOf(year), ...[month, day].map((part) => String(part).padStart(2, '0'))].join('-'))

/** Long and short, in English and in the system's language. */
const monthNames = (): string[][] =>
  ['en', undefined].flatMap((locale) =>
    (['long', 'short'] as const).map((month) => {
      const names = new Intl.DateTimeFormat(locale, { month, day: 'numeric', timeZone: 'UTC' })
      return Array.from({ length: 12 }, (_, at) => {
        const name = names.formatToParts(Date.UTC(2024, at, 1)).find(({ type }) => type === 'month')
        return (name?.value ?? '').toLowerCase()
      })
    }),
  )

let names: string[][] | undefined

/** Reads a date that contains the name of its month, such as "Tuesday, 31 March 2026". */
function named(text: string): string | null {
  const numbers = text.match(/\d+/g) ?? []
  // Spreadsheets abbreviate the German March like this.
  const lower = text.toLowerCase().replace('mrz', 'märz')
  const words = lower.match(/[\p{L}\p{M}]{3,}/gu) ?? []
  if (numbers.length !== 2 || words.length === 0) return null
  names ??= monthNames()
  const months = new Set(
    names.flatMap((year) =>
      year.flatMap((name, at) => (words.some((word) => name.startsWith(word)) ? at + 1 : [])),
    ),
  )
  const [month] = months
  const [first = '', second = ''] = numbers
  if (months.size !== 1) return null
  return first.length === 4 ? dayIn(first, month, second) : dayIn(second, month, first)
}

/** Reads a date that can only mean one day. */
function plainDay(text: string): string | null {
  const [, year, month, day, otherMonth, otherDay] = YEAR_FIRST.exec(text) ?? []
  if (year) return dayIn(year, month ?? otherMonth, day ?? otherDay)
  const dotted = DOTTED.exec(text)
  return dotted ? dayIn(dotted[3], dotted[2], dotted[1]) : named(text)
}

/** Reads a date such as "3/4/2026" in both ways: with the day first, and with the month first. */
function slashedDays(text: string): [dayFirst: string | null, monthFirst: string | null] {
  const [, first, , second, year] = SLASHED.exec(text) ?? []
  return year ? [dayIn(year, second, first), dayIn(year, first, second)] : [null, null]
}

function partsOf(text: string) {
  const moment = text.replace(WEEKDAY, '')
  const time = TIME.exec(moment)
  return { date: moment.slice(0, time?.index).trim(), clock: time?.[1], half: time?.[2] }
}

/**
 * Returns a function that reads the dates of a column, with their times: "yyyy-MM-dd" or "yyyy-MM-ddTHH:mm". It returns
 * null for a text that could mean several days. In dates with slashes, the whole column shows whether the day or the
 * month comes first.
 */
export function momentReader(cells: readonly string[]): (text: string) => string | null {
  const orders = new Set(
    cells.flatMap((cell) => {
      const [dayFirst, monthFirst] = slashedDays(partsOf(cell).date)
      return Boolean(dayFirst) === Boolean(monthFirst) ? [] : [dayFirst ? 0 : 1]
    }),
  )
  const slashed = (text: string) => {
    const days = slashedDays(text)
    const [order = days[0] === days[1] ? 0 : -1] = orders
    return (orders.size < 2 && days[order]) || null
  }
  return (text) => {
    const { date, clock, half } = partsOf(text)
    const day = plainDay(date) ?? slashed(date)
    if (!day || !clock) return day
    // Without the zero, `parseTime` would read "7:05" as a time in the evening.
    const minutes = parseTime(half ? `${clock} ${half}m` : clock.replace(/^\d[:.]/, '0$&'))
    return minutes === null ? day : momentAt(day, minutes)
  }
}
