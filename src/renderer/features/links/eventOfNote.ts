import { emptyEvent, type CalendarEvent } from '@/features/calendar/model'
import type { Note } from '@/features/notes/model'
import { asDateOnly, todayISO } from '@/lib/dates'

/** The all-day event that stands for a note, today for one without a day. */
export const eventOfNote = ({ title, date }: Pick<Note, 'title' | 'date'>): CalendarEvent => ({
  ...emptyEvent({ day: asDateOnly(date) ?? todayISO(), allDay: true }),
  title: title.trim() || 'Untitled note',
  notes: 'Added from a note.',
})
