import { format } from 'date-fns/format'
import * as days from '../../shared/days.ts'
import { datePattern } from './settings/appSettings'
import { DAY_MINUTES, minutesIn } from './time'
import { instantOf, wallClock } from './wallClock'

/**
 * The calendar as the interface uses it. A day is "yyyy-MM-dd", a moment "yyyy-MM-ddTHH:mm" on the wall clock,
 * without a zone. Days are counted on the calendar, never in hours: a day may have 23 or 25 of them.
 */

/** Anything that names a day: a day, a moment, a timestamp with a zone, or a date. */
export type DayLike = string | Date | null | undefined

const DAY = /^\d{4}-\d\d-\d\d(?:$|[T ])/
const ZONED = /[T ]\d\d:\d\d.*(?:Z|[+-]\d\d:?\d\d)$/i

const two = (value: number) => String(value).padStart(2, '0')

/** The local day of a date. */
export const toISO = (date: Date): string => wallClock(date).slice(0, 10)

/** Today's local day. Components take it from `useToday`, which turns at midnight. */
export const todayISO = (): string => toISO(new Date())

/** The day that a value names, or null. A timestamp with a zone counts as the local day of its instant. */
export function asDateOnly(value: DayLike): string | null {
  if (!value) return null
  if (typeof value !== 'string') return Number.isNaN(value.getTime()) ? null : toISO(value)
  const text = value.trim()
  const day = text.slice(0, 10)
  if (!days.isDay(day)) return null
  if (day === text) return day
  if (!DAY.test(text)) return null
  const instant = ZONED.test(text) ? new Date(text) : null
  return instant && !Number.isNaN(instant.getTime()) ? toISO(instant) : day
}

/** The day of a day or moment text, as it is written. */
export const dayOf = (moment: string): string => moment.slice(0, 10)

/** Local midnight of the day that a value names, or null. */
export function parseDay(value: DayLike): Date | null {
  const day = asDateOnly(value)
  return day === null ? null : days.localTime(day)
}

/** A text that is no day comes back as it is. */
function onCalendar(value: string | Date, change: (day: string) => string): string {
  const day = asDateOnly(value)
  if (day !== null) return change(day)
  return typeof value === 'string' ? value : ''
}

export function addDays(day: string | Date, count: number): string {
  return onCalendar(day, (from) => days.addDays(from, count))
}

/** The same day of another month, or that month's last day where it is shorter. */
export function addMonths(day: string | Date, count: number): string {
  return onCalendar(day, (from) => days.addMonths(from, count))
}

export function startOfMonth(day: string | Date): string {
  return onCalendar(day, (date) => days.addMonths(date, 0, 1))
}

/** Calendar days from one day to another, negative backwards; not a number when either is no day. */
export function daysBetween(from: DayLike, to: DayLike): number {
  const [start, end] = [asDateOnly(from), asDateOnly(to)]
  return start !== null && end !== null ? days.daysBetween(start, end) : NaN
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
  const date = asDateOnly(day)
  return date === null ? NaN : days.weekdayOf(date)
}

export function startOfWeek(day: string | Date, weekStartsOn = 0): string {
  const back = (weekdayOf(day) - weekStartsOn + 7) % 7
  return addDays(day, -back || 0)
}

/** `count` days in a row. */
export function daysFrom(day: string | Date, count: number): string[] {
  const first = asDateOnly(day)
  return Array.from({ length: Math.max(0, count) }, (_, index) =>
    first === null ? addDays(day, index) : days.addDays(first, index),
  )
}

/** The six weeks that show the month of the given day. */
export function monthGrid(month: string | Date, weekStartsOn = 0): string[] {
  return daysFrom(startOfWeek(startOfMonth(month), weekStartsOn), 42)
}

/** The moment at a minute of a day; minutes outside the day lead into its neighbours. */
export function momentAt(day: string | Date, minute: number): string {
  const later = Math.floor(minute / DAY_MINUTES)
  const rest = Math.round(minute - later * DAY_MINUTES)
  return `${addDays(day, later)}T${two(Math.floor(rest / 60))}:${two(rest % 60)}`
}

/** When the wall clock here shows the moment, in epoch milliseconds; null when it is none. */
export function epochOf(moment: string | null | undefined): number | null {
  const day = moment?.slice(0, 10)
  return DAY.test(moment ?? '') && days.isDay(day) ? instantOf(day, minutesIn(moment)) : null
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

/** The same without the year, unless that comes first. */
export const formatShortDay = (day: DayLike): string => formatDate(day, datePattern().replace(/,? yyyy$/, ''))

/** "Tue, Mar 10" */
export const formatWeekday = (day: DayLike): string => `${formatDate(day, 'EEE')}, ${formatShortDay(day)}`
