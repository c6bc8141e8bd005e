import { dayOf, epochOf, momentAt, todayISO } from '@/lib/dates'

export interface CalendarEvent {
  id: string
  calendarId: string | null
  title: string
  location: string
  notes: string
  allDay: boolean
  /** A local moment "yyyy-MM-ddTHH:mm", or a day for an all-day event. */
  start: string
  /** As `start`; the last day of an all-day event counts. */
  end: string
  /** Minutes before the start. */
  reminders: number[]
  /** An event points at a task or a goal, never at both; `linkPageId` is the page that holds it. */
  taskId: string | null
  goalId: string | null
  linkPageId?: string | null | undefined
  createdAt?: string | undefined
  isSample?: boolean | undefined
}

export const MIN_EVENT_MINUTES = 15

/** Reminders of an all-day event count back from nine o'clock of its first day. */
export const ALLDAY_REMIND_MIN = 540

/** The minute of the day that a moment names; 0 for a bare day. */
export function minutesOf(value: string): number {
  const hours = Number.parseInt(value.slice(11, 13), 10)
  if (Number.isNaN(hours)) return 0
  return hours * 60 + (Number.parseInt(value.slice(14, 16), 10) || 0)
}

/** A moment cannot say 24:00, so the end of a day is its last minute. */
export function atMinutes(day: string, minutes: number): string {
  return momentAt(day, Math.min(Math.max(Math.round(minutes), 0), 1439))
}

export function normalizeReminders(list: unknown): number[] {
  if (!Array.isArray(list)) return []
  const offsets = list.map(Number).filter((offset) => Number.isFinite(offset) && offset >= 0)
  return [...new Set(offsets)].sort((a, b) => b - a)
}

/** When the clock here shows the time of one reminder; an invalid date where the event has no day. */
export function reminderAt(event: Pick<CalendarEvent, 'start' | 'allDay'>, minutes: number): Date {
  const start = event.allDay ? ALLDAY_REMIND_MIN : minutesOf(event.start)
  return new Date(epochOf(momentAt(dayOf(event.start), start - minutes)) ?? NaN)
}

let made = 0

interface NewEvent {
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
    id: `ev-${Date.now().toString(36)}-${(made++).toString(36)}`,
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
  }
}

/** An edited event with days and moments where they belong and the end after the start. */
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
