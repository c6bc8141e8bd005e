import { emptyEvent, type CalendarEvent } from '@/features/calendar/model'
import type { Note } from '@/features/notes/model'
import { asDateOnly, todayISO } from '@/lib/dates'

/** An all-day event for a note. If the note has no date, the event is today. */
export const eventOfNote = ({ title, date }: Pick<Note, 'title' | 'date'>): CalendarEvent => ({
  ...emptyEvent({ day: asDateOnly(date) ?? todayISO(), allDay: true }),
  title: title.trim() || 'Untitled note',
  notes: 'Added from a note.',
})
