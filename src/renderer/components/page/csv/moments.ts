import { asDateOnly, momentAt } from '@/lib/dates'
import { parseTime } from '@/lib/time'

const YEAR_FIRST = /^(\d{4})(?:(\d\d)(\d\d)|\D{1,2}(\d\d?)\D{1,2}(\d\d?)\D?)$/
const DOTTED = /^(\d\d?)\.\s*(\d\d?)\.\s*(\d{4}|\d\d)\.?$/
/** Between dashes, two digits at the end may be the year or the day. */
const SLASHED = /^(\d\d?)([/-])(\d\d?)\2(\d{4}|(?<=\/)\d\d)$/
/** What may stand before a day in numbers. */
const WEEKDAY = /^\p{L}+[.,]*\s+(?=\d+(?:[-./]\s?\d+){2})/u
const TIME = /[T\s,]+(\d\d?[:.]\d\d(?:[:.]\d\d)?(?!\d)|\d\d?(?=\s*[ap]\.?\s*m))(?:\s*([ap])\.?\s*m)?/i

/** A year of two digits is the nearest one. */
function yearOf(text: string): string {
  if (text.length === 4) return text
  const year = Number(text)
  return String(year + 100 * Math.round((new Date().getFullYear() - year) / 100))
}

const dayIn = (year = '', month: string | number = '', day = '') =>
  asDateOnly([yearOf(year), ...[month, day].map((part) => String(part).padStart(2, '0'))].join('-'))

/** In English and as the system writes them, short and long. */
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

/** A day with the name of its month, such as "Tuesday, 31 March 2026". */
function named(text: string): string | null {
  const numbers = text.match(/\d+/g) ?? []
  // Spreadsheets shorten the German March like this.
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

/** What a text means that can mean one day only. */
function plainDay(text: string): string | null {
  const [, year, month, day, otherMonth, otherDay] = YEAR_FIRST.exec(text) ?? []
  if (year) return dayIn(year, month ?? otherMonth, day ?? otherDay)
  const dotted = DOTTED.exec(text)
  return dotted ? dayIn(dotted[3], dotted[2], dotted[1]) : named(text)
}

/** What a text with slashes means with the day and with the month in front. */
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
 * Reads the days in a column, and what time stands behind them: "yyyy-MM-dd", or "yyyy-MM-ddTHH:mm"; null for what could
 * mean more than one day. With slashes the whole column tells what comes first.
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
    // A single digit would be taken for an hour as people say it.
    const minutes = parseTime(half ? `${clock} ${half}m` : clock.replace(/^\d[:.]/, '0$&'))
    return minutes === null ? day : momentAt(day, minutes)
  }
}
