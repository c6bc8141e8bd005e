import { addDays, dayOf, daysBetween } from '@/lib/dates'
import { DAY_MINUTES } from '@/lib/time'
import { addMinutes, atMinutes, durationOf, minutesBetween, minutesOf, type CalendarEvent } from './model'

/** How an event changes when the user picks a time, and when a new event starts. */

type Times = Pick<CalendarEvent, 'start' | 'end'>

/** Changes the start. The event keeps its length. */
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

/** The next moment after the start with this time. It gives the event the length that the list of end times shows. */
export const pickedEnd = (start: string, minute: number): string =>
  addMinutes(start, (minute - minutesOf(start) + DAY_MINUTES) % DAY_MINUTES)

const HALF_DAY = DAY_MINUTES / 2

/**
 * Returns the end of an event after the user has typed a time. An event of up to 12 hours ends at the next such time
 * after its start, if it does not get longer than that. All others end at this time on the same day as before.
 *
 * `other` is the same time in the other half of the day, in case the user meant that one. If one of the two leaves the
 * event at most 12 hours long, the earlier such time is used.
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

/** When a new event without a time starts: today at the next half hour, on other days with the working day. */
export function firstStart(day: string, dayStart: number, minuteNow: number, today: string): number {
  const next = Math.ceil((minuteNow + 1) / HALF_HOUR) * HALF_HOUR
  return day === today && next < DAY_MINUTES - HALF_HOUR ? next : dayStart
}
