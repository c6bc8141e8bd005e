import { format } from 'date-fns/format'
import * as days from '../../shared/days.ts'
import { datePattern } from './settings/appSettings'
import { DAY_MINUTES, minutesIn } from './time'
import { instantOf, wallClock } from './wallClock'

/**
 * Days and moments as texts. A day is "yyyy-MM-dd". A moment is "yyyy-MM-ddTHH:mm" on the user's clock, without a time
 * zone. Days are counted on the calendar, never in hours, since a day may have 23 or 25 hours.
 */

/** Anything that names a day: a day, a moment, a timestamp with a time zone, or a `Date`. */
export type DayLike = string | Date | null | undefined

const DAY = /^\d{4}-\d\d-\d\d(?:$|[T ])/
const ZONED = /[T ]\d\d:\d\d.*(?:Z|[+-]\d\d:?\d\d)$/i

const two = (value: number) => String(value).padStart(2, '0')

/** The day of a `Date` in the user's time zone. */
export const toISO = (date: Date): string => wallClock(date).slice(0, 10)

/** Today in the user's time zone. Components use `useToday` instead, which updates at midnight. */
export const todayISO = (): string => toISO(new Date())

/** Returns the day that a value names, or null. A timestamp with a time zone is converted to the user's time zone. */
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

/** Returns the day of a valid day or moment. */
export const dayOf = (moment: string): string => moment.slice(0, 10)

/** Returns midnight of the day that a value names, in the time zone of the machine, or null. */
export function parseDay(value: DayLike): Date | null {
  const day = asDateOnly(value)
  return day === null ? null : days.localTime(day)
}

/** Applies `change` to a day. A text that is not a day is returned unchanged. */
function onCalendar(value: string | Date, change: (day: string) => string): string {
  const day = asDateOnly(value)
  if (day !== null) return change(day)
  return typeof value === 'string' ? value : ''
}

export function addDays(day: string | Date, count: number): string {
  return onCalendar(day, (from) => days.addDays(from, count))
}

/** The same day of another month, or the last day of that month if it is shorter. */
export function addMonths(day: string | Date, count: number): string {
  return onCalendar(day, (from) => days.addMonths(from, count))
}

export function startOfMonth(day: string | Date): string {
  return onCalendar(day, (date) => days.addMonths(date, 0, 1))
}

/** The number of calendar days from one day to another, negative backwards. NaN if either is not a day. */
export function daysBetween(from: DayLike, to: DayLike): number {
  const [start, end] = [asDateOnly(from), asDateOnly(to)]
  return start !== null && end !== null ? days.daysBetween(start, end) : NaN
}

/** The number of calendar days until a day: 0 for today, negative in the past, NaN if it is not a day. */
export function daysUntil(day: DayLike, today: DayLike = new Date()): number {
  return daysBetween(today, day)
}

export function isPastDay(day: DayLike, today?: DayLike): boolean {
  return daysUntil(day, today ?? new Date()) < 0
}

/** 0 for Sunday to 6 for Saturday; NaN if it is not a day. */
export function weekdayOf(day: DayLike): number {
  const date = asDateOnly(day)
  return date === null ? NaN : days.weekdayOf(date)
}

export function startOfWeek(day: string | Date, weekStartsOn = 0): string {
  const back = (weekdayOf(day) - weekStartsOn + 7) % 7
  return addDays(day, -back || 0)
}

/** `count` consecutive days. */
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

/** Returns the moment at a minute of a day. Minutes outside of the day lead into the days before and after it. */
export function momentAt(day: string | Date, minute: number): string {
  const later = Math.floor(minute / DAY_MINUTES)
  const rest = Math.round(minute - later * DAY_MINUTES)
  return `${addDays(day, later)}T${two(Math.floor(rest / 60))}:${two(rest % 60)}`
}

/** Converts a moment on the user's clock to epoch milliseconds; null if it is not a moment. */
export function epochOf(moment: string | null | undefined): number | null {
  const day = moment?.slice(0, 10)
  return DAY.test(moment ?? '') && days.isDay(day) ? instantOf(day, minutesIn(moment)) : null
}

/** Formats a day with any pattern, in English. A text that is not a day is returned unchanged. */
export function formatDate(value: DayLike, pattern: string): string {
  const date = parseDay(value)
  if (date) return format(date, pattern)
  return typeof value === 'string' ? value : ''
}

/**
 * Formats a day in the user's date format. Returns an empty text for null. Components that must update when the setting
 * changes pass the pattern themselves.
 */
export function formatDayDate(day: DayLike, pattern = datePattern()): string {
  return formatDate(day, pattern)
}

/** Like `formatDayDate`, but without the year, unless the format begins with it. */
export const formatShortDay = (day: DayLike): string => formatDate(day, datePattern().replace(/,? yyyy$/, ''))

/** "Tue, Mar 10" */
export const formatWeekday = (day: DayLike): string => `${formatDate(day, 'EEE')}, ${formatShortDay(day)}`
