import { counted } from '@/lib/counted'
import {
  addDays,
  addMonths,
  dayOf,
  daysBetween,
  daysFrom,
  epochOf,
  formatDate,
  formatDayDate,
  momentAt,
  monthGrid,
  startOfWeek,
  todayISO,
  weekdayOf,
} from '@/lib/dates'
import { DAY_MINUTES, formatTime, shortDuration, SNAP_MINUTES } from '@/lib/time'

export interface CalendarEvent {
  id: string
  calendarId: string | null
  title: string
  location: string
  notes: string
  allDay: boolean
  /** A local time "yyyy-MM-ddTHH:mm", or a day for an all-day event. */
  start: string
  /** Has the form of `start`. The last day of an all-day event is included. */
  end: string
  /** Minutes before the start. */
  reminders: number[]
  /** An event is linked to a task or a goal, never to both. `linkPageId` is the page of that task or goal. */
  taskId: string | null
  goalId: string | null
  linkPageId: string | null
  createdAt?: string | undefined
  isSample?: boolean | undefined
}

export const MIN_EVENT_MINUTES = 15

/** Reminders of an all-day event are relative to nine o'clock on its first day. */
const ALLDAY_REMIND_MIN = 540

/** The time of a moment in minutes since midnight; 0 for a day without a time. */
export function minutesOf(value: string): number {
  const hours = Number.parseInt(value.slice(11, 13), 10)
  if (Number.isNaN(hours)) return 0
  return hours * 60 + (Number.parseInt(value.slice(14, 16), 10) || 0)
}

/** Returns a moment of this day. The latest one is 23:59, since 24:00 does not exist. */
export function atMinutes(day: string, minutes: number): string {
  return momentAt(day, Math.min(Math.max(Math.round(minutes), 0), 1439))
}

/** The result may be on another day. */
export const addMinutes = (moment: string, minutes: number): string =>
  momentAt(dayOf(moment), minutesOf(moment) + minutes)

export const snap = (minutes: number): number => Math.round(minutes / SNAP_MINUTES) * SNAP_MINUTES

export const minutesBetween = (start: string, end: string): number =>
  daysBetween(dayOf(start), dayOf(end)) * DAY_MINUTES + minutesOf(end) - minutesOf(start)

type Times = Pick<CalendarEvent, 'start' | 'end' | 'allDay'>

/** The length in minutes that a timed event keeps when it moves. */
export const durationOf = ({ start, end }: Times): number =>
  Math.max(MIN_EVENT_MINUTES, minutesBetween(start, end))

/** "All day", "3 days", "1h 30m" */
export function formatDuration({ allDay, start, end }: Times): string {
  if (allDay) {
    const days = daysBetween(start, end) + 1
    return days > 1 ? `${days} days` : 'All day'
  }
  return shortDuration(minutesBetween(start, end)) || '0m'
}

export const titleOf = ({ title }: Pick<CalendarEvent, 'title'>) => title.trim() || 'Untitled event'

/** "Mar 10, 2026 · 09:00 – 10:00" */
export function describeEvent({ allDay, start, end }: CalendarEvent, join = ' · '): string {
  const day = formatDayDate(dayOf(start))
  if (allDay) return `All day on ${day}`
  return `${day}${join}${formatTime(minutesOf(start))} – ${formatTime(minutesOf(end))}`
}

/** A description of the event, for the notes of something that is created from it. */
export const notesOf = (event: CalendarEvent) =>
  [describeEvent(event), event.location, event.notes].filter(Boolean).join('\n')

/** The end of an event. In an imported file it may be before the start: then the event ends when it starts. */
export const endOf = ({ start, end }: Pick<Times, 'start' | 'end'>): string => (end < start ? start : end)

/** The last day of an event. One that ends at midnight is not on the day that begins then. */
function lastDayOf(event: Times): string {
  const end = endOf(event)
  const day = dayOf(end)
  return !event.allDay && minutesOf(end) === 0 && day > dayOf(event.start) ? addDays(day, -1) : day
}

/** The maximum length of a list of days, in case an event lasts for many years. */
const MAX_DAYS = 367

export function eventDays(event: Times): string[] {
  const first = dayOf(event.start)
  const last = lastDayOf(event)
  if (last <= first) return [first]
  return daysFrom(first, Math.min(daysBetween(first, last) + 1 || 1, MAX_DAYS))
}

export type EventsByDay = ReadonlyMap<string, readonly CalendarEvent[]>

export function eventsByDay(events: readonly CalendarEvent[]): EventsByDay {
  const found = new Map<string, CalendarEvent[]>()
  for (const event of events) {
    for (const day of eventDays(event)) {
      const others = found.get(day)
      if (others) others.push(event)
      else found.set(day, [event])
    }
  }
  return found
}

export const byStart = (a: CalendarEvent, b: CalendarEvent): number =>
  a.start === b.start ? a.title.localeCompare(b.title) : a.start < b.start ? -1 : 1

/** The part of a timed event that is on one day, in minutes since midnight. */
export interface DaySlice {
  from: number
  to: number
  continuesBefore: boolean
  continuesAfter: boolean
}

/** `day` must not be before the start or after the end of the event. */
export function daySlice(event: Times, day: string): DaySlice {
  const end = endOf(event)
  const starts = dayOf(event.start) === day
  const ends = dayOf(end) === day
  const from = starts ? minutesOf(event.start) : 0
  const least = Math.min(from + MIN_EVENT_MINUTES, DAY_MINUTES)
  return {
    from,
    to: ends ? Math.max(minutesOf(end), least) : DAY_MINUTES,
    continuesBefore: !starts,
    continuesAfter: !ends,
  }
}

export type CalendarView = 'day' | 'week' | 'month'

export interface RangeOptions {
  /** From 0 for Sunday to 6 for Saturday. */
  weekStartsOn?: number | undefined
  showWeekends?: boolean | undefined
}

const isWeekend = (day: string) => weekdayOf(day) % 6 === 0

/** The days that a view shows around its anchor. */
export function rangeDays(
  view: CalendarView,
  anchor: string,
  { weekStartsOn = 0, showWeekends = true }: RangeOptions = {},
): string[] {
  if (view === 'day') return [anchor]
  if (view === 'month') return monthGrid(anchor, weekStartsOn)
  return daysFrom(startOfWeek(anchor, weekStartsOn), 7).filter((day) => showWeekends || !isWeekend(day))
}

export function rangeTitle(view: CalendarView, anchor: string, { weekStartsOn }: RangeOptions = {}): string {
  if (view === 'day') return formatDate(anchor, 'EEEE, MMMM d, yyyy')
  if (view === 'month') return formatDate(anchor, 'MMMM yyyy')
  const first = startOfWeek(anchor, weekStartsOn)
  const last = addDays(first, 6)
  const [from, to] =
    first.slice(0, 7) === last.slice(0, 7)
      ? ['MMMM d', 'd, yyyy']
      : [first.slice(0, 4) === last.slice(0, 4) ? 'MMM d' : 'MMM d, yyyy', 'MMM d, yyyy']
  return `${formatDate(first, from)} – ${formatDate(last, to)}`
}

export function stepAnchor(view: CalendarView, anchor: string, steps: number): string {
  return view === 'month' ? addMonths(anchor, steps) : addDays(anchor, view === 'week' ? steps * 7 : steps)
}

/** The reminders that the user can choose from, in minutes before the start. */
export const REMINDER_OPTIONS: readonly number[] = [0, 5, 10, 15, 30, 60, 120, 1440, 10080]

const REMINDER_UNITS = [
  ['week', 10080],
  ['day', 1440],
  ['hour', 60],
  ['minute', 1],
] as const

/** Uses the largest unit that leaves no remainder: "90 minutes before". */
export function formatReminder(
  minutes: number,
  units: readonly (readonly [name: string, minutes: number])[] = REMINDER_UNITS,
): string {
  if (minutes === 0) return 'At the time'
  const [name, length] = units.find(([, each]) => minutes % each === 0) ?? ['minute', 1]
  return `${counted(minutes / length, name)} before`
}

export function normalizeReminders(list: unknown): number[] {
  if (!Array.isArray(list)) return []
  const offsets = list.map(Number).filter((offset) => Number.isFinite(offset) && offset >= 0)
  return [...new Set(offsets)].sort((a, b) => b - a)
}

/** When a reminder is due in the chosen time zone. An invalid date if the event has no valid start. */
export function reminderAt(event: Pick<CalendarEvent, 'start' | 'allDay'>, minutes: number): Date {
  const start = event.allDay ? ALLDAY_REMIND_MIN : minutesOf(event.start)
  return new Date(epochOf(momentAt(dayOf(event.start), start - minutes)) ?? NaN)
}

let createdCount = 0

export interface NewEvent {
  day?: string | undefined
  startMin?: number | undefined
  endMin?: number | undefined
  allDay?: boolean | undefined
  calendarId?: string | null | undefined
  durationMin?: number | undefined
  reminders?: number[] | undefined
}

export function emptyEvent({
  day = todayISO(),
  startMin = 540,
  durationMin = 60,
  endMin = startMin + durationMin,
  allDay = false,
  calendarId,
  reminders = [],
}: NewEvent = {}): CalendarEvent {
  return {
    id: `ev-${Date.now().toString(36)}-${(createdCount++).toString(36)}`,
    calendarId: calendarId ?? 'personal',
    title: '',
    location: '',
    notes: '',
    allDay,
    start: allDay ? day : atMinutes(day, startMin),
    end: allDay ? day : atMinutes(day, Math.max(endMin, startMin + MIN_EVENT_MINUTES)),
    reminders: normalizeReminders(reminders),
    taskId: null,
    goalId: null,
    linkPageId: null,
  }
}

/** A copy of an event with a new id. */
export function duplicateOf(event: CalendarEvent): CalendarEvent {
  const { id, createdAt, isSample } = emptyEvent()
  return { ...event, id, createdAt, isSample, title: event.title && `${event.title} (copy)` }
}

/**
 * Applies an edit and makes the times valid: days for an all-day event, moments for others, and an end after the start.
 */
export function normalizeEvent(next: Partial<CalendarEvent>, previous: CalendarEvent): CalendarEvent {
  const event = { ...previous, ...next }
  event.reminders = normalizeReminders(event.reminders)
  if (event.allDay) {
    event.start = dayOf(event.start)
    event.end = dayOf(event.end) < event.start ? event.start : dayOf(event.end)
    return event
  }
  if (event.start.length <= 10) event.start = atMinutes(event.start, 540)
  if (event.end.length <= 10) event.end = atMinutes(event.end, 600)
  if (event.end <= event.start) {
    event.end = atMinutes(dayOf(event.start), minutesOf(event.start) + MIN_EVENT_MINUTES)
  }
  return event
}

/** Returns the fields that an edit changes, including those that must follow, such as the end. */
export function eventChange(fields: Partial<CalendarEvent>, event: CalendarEvent): Partial<CalendarEvent> {
  const next = normalizeEvent(fields, event)
  const touched = new Set([...Object.keys(fields), 'start', 'end'] as (keyof CalendarEvent)[])
  return Object.fromEntries(
    [...touched].filter((field) => next[field] !== event[field]).map((field) => [field, next[field]]),
  )
}
