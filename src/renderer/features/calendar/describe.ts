/*
 * Puts an event into words for labels, descriptions and the notes of things made from it.
 */
import { dayOf, formatDayDate } from '@/lib/dates'
import { formatTime } from '@/lib/time'
import { minutesOf, type CalendarEvent } from './model'

/**
 * A title of nothing but spaces counts as untitled.
 */
export const titleOf = ({ title }: Pick<CalendarEvent, 'title'>) => title.trim() || 'Untitled event'

/** "Mar 10, 2026 · 09:00 – 10:00" */
export function describeEvent({ allDay, start, end }: CalendarEvent, join = ' · '): string {
  const day = formatDayDate(dayOf(start))
  // Only the first day is named, even if the event lasts several days.
  if (allDay) return `All day on ${day}`
  return `${day}${join}${formatTime(minutesOf(start))} – ${formatTime(minutesOf(end))}`
}

/** All that an event says, as notes for something made of it. */
export const notesOf = (event: CalendarEvent) =>
  [describeEvent(event), event.location, event.notes].filter(Boolean).join('\n')
