/*
 * Turns the events of a page into a flat list of reminders, one for each entry in an event's
 * `reminders`.
 */
import { dayOf } from '@/lib/dates'
import { formatTime } from '@/lib/time'
import { isStoredId } from '@/workspace/records/ids'
import { placeOf, reminderBody, type Reminder, type WatchedPage } from '@/workspace/reminders'
import { events } from './data'
import { minutesOf, reminderAt, titleOf, type CalendarEvent } from './model'

/**
 * An event with reminders [10, 60] gives two entries, and one with an empty list gives none. `key`
 * holds only the day of the start, so a move within the day keeps it, while `stableKey` holds the
 * full start and changes.
 */
export function eventReminders(page: WatchedPage, rows: readonly CalendarEvent[]): Reminder[] {
  const { ids } = events.page(page.id)
  return rows.flatMap((event) =>
    event.reminders.map((minutes) => ({
      key: `${page.id}:${event.id}:${minutes}@${dayOf(event.start)}`,
      stableKey: `${page.id}:${ids.key(event.id)}:${minutes}@${event.start}`,
      stored: isStoredId(event.id),
      isSample: event.isSample === true,
      at: reminderAt(event, minutes).getTime(),
      title: titleOf(event),
      body: reminderBody(
        event.allDay ? 'All day' : formatTime(minutesOf(event.start)),
        event.location,
        placeOf(page),
      ),
      source: 'eventReminders',
    })),
  )
}
