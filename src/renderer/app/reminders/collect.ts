/*
 * Turns the unfinished tasks or the events of one page into reminders with a moment, a title and a
 * text. The type of the page picks the reader, which loads its feature on demand, reads the rows
 * and builds one entry for each row and moment. Each entry has two identities: `key` names the row
 * by its current id, and `track` uses ids.key to follow the row from one check to the next.
 */
import type { ReminderItem } from '@platform'
import { dayOf } from '@/lib/dates'
import { formatTime } from '@/lib/time'
import { isStoredId } from '@/workspace/records/ids'
import { rowsOf } from './rows'

/** A page whose rows can carry reminders. */
export interface WatchedPage {
  id: string
  typeId: string
  name: string
  /** The name of its space. */
  space: string
}

export interface Reminder extends ReminderItem {
  /** Stays while a new row gets its id, and changes with the moment. */
  track: string
  /** Keys name rows by their ids: one that is still to change would bring the same reminder twice. */
  stored: boolean
  /** The app setting that governs it. */
  source: 'taskReminders' | 'eventReminders'
}

/**
 * Drops empty and missing parts, so no separator is left over: a task without a due date gives
 * "Home / To do · 9 AM".
 */
const join = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' · ')
const placeOf = (page: WatchedPage) => `${page.space} / ${page.name}`

async function taskReminders(page: WatchedPage): Promise<Reminder[]> {
  const [
    { tasks: records, tasksListQuery },
    { formatDueDate, isDone, normalizeTaskReminders, reminderAt, reminderMinute },
  ] = await Promise.all([import('@/features/tasks/data'), import('@/features/tasks/model')])
  const tasks = await rowsOf(tasksListQuery(page.id))
  const { ids } = records.page(page.id)
  // A task with two moments gives two entries, one without moments gives none. The moment is part
  // of the key, so a changed reminder counts as a new one.
  return tasks
    .filter((task) => !isDone(task))
    .flatMap((task) =>
      normalizeTaskReminders(task.reminders).map((moment) => ({
        key: `${page.id}:${task.id}@${moment}`,
        track: `${page.id}:${ids.key(task.id)}@${moment}`,
        stored: isStoredId(task.id),
        at: reminderAt(moment),
        title: task.title || 'Untitled task',
        body: join(
          placeOf(page),
          formatTime(reminderMinute(moment)),
          task.dueDate && `Due ${formatDueDate(task.dueDate)}`,
        ),
        source: 'taskReminders',
      })),
    )
}

async function eventReminders(page: WatchedPage): Promise<Reminder[]> {
  const [{ events: records, eventsListQuery }, { minutesOf, reminderAt }] = await Promise.all([
    import('@/features/calendar/data'),
    import('@/features/calendar/model'),
  ])
  const events = await rowsOf(eventsListQuery(page.id))
  const { ids } = records.page(page.id)
  // The key holds only the day of the start, the track the full start: an event moved from 9:00 to
  // 11:00 keeps its key but gets a new track.
  return events.flatMap((event) =>
    event.reminders.map((minutes) => ({
      key: `${page.id}:${event.id}:${minutes}@${dayOf(event.start)}`,
      track: `${page.id}:${ids.key(event.id)}:${minutes}@${event.start}`,
      stored: isStoredId(event.id),
      at: reminderAt(event, minutes).getTime(),
      title: event.title || 'Untitled event',
      body: join(
        event.allDay ? 'All day' : formatTime(minutesOf(event.start)),
        event.location,
        placeOf(page),
      ),
      source: 'eventReminders',
    })),
  )
}

/**
 * Every type other than 'tasks' is read as a calendar, so callers must pass only pages of these
 * two types.
 */
export const remindersOf = (page: WatchedPage) =>
  page.typeId === 'tasks' ? taskReminders(page) : eventReminders(page)
