import { dayOf, daysBetween } from '@/lib/dates'
import { DAY_MINUTES } from '@/lib/time'
import { addMinutes, atMinutes, MIN_EVENT_MINUTES, minutesOf, snap, type CalendarEvent } from '../model'
import { withStart } from '../times'

/** A point on the grid, not rounded. */
export interface GridPoint {
  day: string
  minute: number
}

/** What a drag started on: free space, an event, or one of its edges. */
export type Grip =
  | { kind: 'create' }
  | { kind: 'move'; event: CalendarEvent }
  | { kind: 'resize'; event: CalendarEvent; edge: 'start' | 'end' }

export type Times = Pick<CalendarEvent, 'start' | 'end'>

/** The quarter of an hour at which a click creates an event, at the latest 15 minutes before midnight. */
export const startAt = (minute: number): number => Math.min(snap(minute), DAY_MINUTES - MIN_EVENT_MINUTES)

/**
 * Returns the times that result from a drag. A new event or a resized edge stays on the day on which the drag started.
 */
export function draggedTimes(grip: Grip, from: GridPoint, to: GridPoint): Times {
  const minute = snap(to.minute)
  if (grip.kind === 'create') {
    const anchor = startAt(from.minute)
    const first = Math.min(anchor, minute)
    const last = Math.max(anchor, minute, first + MIN_EVENT_MINUTES)
    return { start: atMinutes(from.day, first), end: atMinutes(from.day, last) }
  }

  const { start, end } = grip.event
  if (grip.kind === 'move') {
    const travel = daysBetween(from.day, to.day) * DAY_MINUTES + to.minute - from.minute
    const moved = addMinutes(start, snap(travel))
    return withStart(grip.event, dayOf(moved), minutesOf(moved))
  }

  const isOneDay = dayOf(start) === dayOf(end)
  if (grip.edge === 'start') {
    const latest = (isOneDay ? minutesOf(end) : DAY_MINUTES) - MIN_EVENT_MINUTES
    return { start: atMinutes(from.day, Math.min(minute, latest)), end }
  }
  const earliest = (isOneDay ? minutesOf(start) : 0) + MIN_EVENT_MINUTES
  return { start, end: atMinutes(from.day, Math.max(minute, earliest)) }
}
