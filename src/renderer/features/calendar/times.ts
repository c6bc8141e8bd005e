import { addDays, dayOf, daysBetween } from '@/lib/dates'
import { DAY_MINUTES } from '@/lib/time'
import { addMinutes, atMinutes, durationOf, minutesBetween, minutesOf, type CalendarEvent } from './model'

/** What choosing a time does to an event, and which time a new one gets. */

type Times = Pick<CalendarEvent, 'start' | 'end'>

/** The event keeps its length. */
export function withStart(event: CalendarEvent, day: string, minute: number): Times {
  if (event.allDay) {
    const length = Math.max(0, daysBetween(dayOf(event.start), dayOf(event.end)))
    return { start: day, end: addDays(day, length) }
  }
  const start = atMinutes(day, minute)
  return { start, end: addMinutes(start, durationOf(event)) }
}

export const withEnd = ({ allDay }: CalendarEvent, day: string, minute: number): Pick<Times, 'end'> => ({
  end: allDay ? day : atMinutes(day, minute),
})

/** The next time after the start that the clock shows so, as the list of ends promises. */
export const pickedEnd = (start: string, minute: number): string =>
  addMinutes(start, (minute - minutesOf(start) + DAY_MINUTES) % DAY_MINUTES)

const HALF_DAY = DAY_MINUTES / 2

/**
 * A typed time ends the event on the day that it ends on, unless the next such time after its start makes it short. Where
 * the morning or the evening may be meant, the first of them after the start counts if that makes it short.
 */
export function typedEnd({ start, end }: Times, minute: number, other?: number): string {
  const isShort = (moment: string) => minutesBetween(start, moment) <= HALF_DAY
  const onItsDay = (time: number) => atMinutes(dayOf(end), time)
  if (other !== undefined) {
    const [first] = [minute, other]
      .map((time) => (isShort(end) ? pickedEnd(start, time) : onItsDay(time)))
      .filter((moment) => moment > start && isShort(moment))
      .sort()
    if (first) return first
  }
  const next = pickedEnd(start, minute)
  return isShort(next) && isShort(end) ? next : onItsDay(minute)
}

const HALF_HOUR = 30

/** Where an event begins that is made without a time: at the next half hour of today, else with the working day. */
export function firstStart(day: string, dayStart: number, minuteNow: number, today: string): number {
  const next = Math.ceil((minuteNow + 1) / HALF_HOUR) * HALF_HOUR
  return day === today && next < DAY_MINUTES - HALF_HOUR ? next : dayStart
}
