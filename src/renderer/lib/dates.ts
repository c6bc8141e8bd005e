import { format } from 'date-fns/format'
import { datePattern } from './appSettings'
import { DAY_MINUTES, minutesIn } from './time'

/**
 * All date arithmetic of the interface. A day is "yyyy-MM-dd", a moment "yyyy-MM-ddTHH:mm" on the wall clock,
 * without a zone. Days are counted on the calendar, never in hours: a day may have 23 or 25 of them.
 */

/** Anything that names a day: a day, a moment, a timestamp with a zone, or a date. */
export type DayLike = string | Date | null | undefined

const DAY = /^(\d{4})-(\d\d)-(\d\d)(?:$|[T ])/
const ZONED = /[T ]\d\d:\d\d.*(?:Z|[+-]\d\d:?\d\d)$/i

const two = (value: number) => String(value).padStart(2, '0')

type Parts = readonly [year: number, month: number, day: number]

function partsOf(text: string): Parts | null {
  const match = DAY.exec(text)
  if (!match) return null
  const [year, month, day] = [Number(match[1]), Number(match[2]), Number(match[3])]
  const inMonth = month >= 1 && month <= 12 && day >= 1 && day <= daysInMonth(year, month)
  return inMonth ? [year, month, day] : null
}

function daysInMonth(year: number, month: number): number {
  if (month !== 2) return [4, 6, 9, 11].includes(month) ? 30 : 31
  return year % 4 === 0 && (year % 100 !== 0 || year % 400 === 0) ? 29 : 28
}

/** Midnight where it exists; minutes past a day's end lead on into the next one, by the wall clock. */
function localDate([year, month, day]: Parts, minute = 0): Date {
  const date = new Date(0)
  date.setFullYear(year, month - 1, day)
  date.setHours(0, minute, 0, 0)
  return date
}

/** The local day of a date. */
export function toISO(date: Date): string {
  return `${String(date.getFullYear()).padStart(4, '0')}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
}

/** Today's local day. Components take it from `useToday`, which turns at midnight. */
export const todayISO = (): string => toISO(new Date())

/** The day that a value names, or null. A timestamp with a zone counts as the local day of its instant. */
export function asDateOnly(value: DayLike): string | null {
  if (!value) return null
  if (typeof value !== 'string') return Number.isNaN(value.getTime()) ? null : toISO(value)
  const text = value.trim()
  if (!partsOf(text)) return null
  const instant = ZONED.test(text) ? new Date(text) : null
  return instant && !Number.isNaN(instant.getTime()) ? toISO(instant) : text.slice(0, 10)
}

/** The day of a day or moment text, as it is written. */
export const dayOf = (moment: string): string => moment.slice(0, 10)

/** Local midnight of the day that a value names, or null. */
export function parseDay(value: DayLike): Date | null {
  const parts = partsOf(asDateOnly(value) ?? '')
  return parts && localDate(parts)
}

/** Writes calendar parts as a day; a day or month out of range leads on into its neighbours. */
function write(year: number, month: number, day: number): string {
  // In this zone no day is skipped and no midnight is missing.
  const date = new Date(0)
  date.setUTCFullYear(year, month - 1, day)
  return date.toISOString().slice(0, 10)
}

/** A text that is no day comes back as it is. */
function onCalendar(value: string | Date, change: (...parts: Parts) => string): string {
  const parts = partsOf(asDateOnly(value) ?? '')
  if (parts) return change(...parts)
  return typeof value === 'string' ? value : ''
}

export function addDays(day: string | Date, count: number): string {
  return onCalendar(day, (year, month, date) => write(year, month, date + count))
}

/** The same day of another month, or that month's last day where it is shorter. */
export function addMonths(day: string | Date, count: number): string {
  return onCalendar(day, (year, month, date) => {
    const first = write(year, month + count, 1)
    const length = daysInMonth(Number(first.slice(0, 4)), Number(first.slice(5, 7)))
    return `${first.slice(0, 8)}${two(Math.min(date, length))}`
  })
}

export function startOfMonth(day: string | Date): string {
  return onCalendar(day, (year, month) => write(year, month, 1))
}

export function endOfMonth(day: string | Date): string {
  return onCalendar(day, (year, month) => write(year, month, daysInMonth(year, month)))
}

/** Days since a fixed day long ago. */
function countOf([year, month, day]: Parts): number {
  // Years counted from March put the leap day at their end.
  const years = month > 2 ? year : year - 1
  const months = (month + 9) % 12
  const leapDays = Math.floor(years / 4) - Math.floor(years / 100) + Math.floor(years / 400)
  return years * 365 + leapDays + Math.floor((months * 153 + 2) / 5) + day
}

/** Calendar days from one day to another, negative backwards; not a number when either is no day. */
export function daysBetween(from: DayLike, to: DayLike): number {
  const [start, end] = [partsOf(asDateOnly(from) ?? ''), partsOf(asDateOnly(to) ?? '')]
  return start && end ? countOf(end) - countOf(start) : NaN
}

/** Calendar days from today to the day: 0 today, negative in the past; not a number for no day. */
export function daysUntil(day: DayLike, today: DayLike = new Date()): number {
  return daysBetween(today, day)
}

export function isPastDay(day: DayLike, today?: DayLike): boolean {
  return daysUntil(day, today ?? new Date()) < 0
}

/** 0 Sunday to 6 Saturday; not a number for no day. */
export function weekdayOf(day: DayLike): number {
  return ((daysBetween('2023-01-01', day) % 7) + 7) % 7
}

export function startOfWeek(day: string | Date, weekStartsOn = 0): string {
  const back = (weekdayOf(day) - weekStartsOn + 7) % 7
  return addDays(day, -back || 0)
}

/** `count` days in a row. */
export function daysFrom(day: string | Date, count: number): string[] {
  return Array.from({ length: Math.max(0, count) }, (_, index) => addDays(day, index))
}

/** The six weeks that show the month of the given day. */
export function monthGrid(month: string | Date, weekStartsOn = 0): string[] {
  return daysFrom(startOfWeek(startOfMonth(month), weekStartsOn), 42)
}

/** The moment at a minute of a day; minutes outside the day lead into its neighbours. */
export function momentAt(day: string | Date, minute: number): string {
  const days = Math.floor(minute / DAY_MINUTES)
  const rest = Math.round(minute - days * DAY_MINUTES)
  return `${addDays(day, days)}T${two(Math.floor(rest / 60))}:${two(rest % 60)}`
}

/** When the wall clock here shows the moment, in epoch milliseconds; null when it is none. */
export function epochOf(moment: string | null | undefined): number | null {
  const parts = partsOf(moment ?? '')
  return parts && localDate(parts, minutesIn(moment)).getTime()
}

/** A day in any pattern, with English names. A text that is no day comes back unchanged. */
export function formatDate(value: DayLike, pattern: string): string {
  const date = parseDay(value)
  if (date) return format(date, pattern)
  return typeof value === 'string' ? value : ''
}

/**
 * A day as the user writes days; nothing gives an empty text. Screens that must follow the setting pass the pattern
 * themselves.
 */
export function formatDayDate(day: DayLike, pattern = datePattern()): string {
  return formatDate(day, pattern)
}
