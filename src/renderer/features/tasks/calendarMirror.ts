import { emptyEvent, type CalendarEvent } from '@/features/calendar/model'
import { addDays, asDateOnly, dayOf, daysBetween } from '@/lib/dates'
import { isDone, titleOf, type Task } from './model'

/**
 * Returns the title and the day that the event of a task should have. The event follows the task, never the other way
 * round.
 */
function mirrorOf(task: Pick<Task, 'title' | 'dueDate'>, today: string) {
  return { title: titleOf(task), day: asDateOnly(task.dueDate) ?? today }
}

/**
 * Whether the event was created for the task. If it is older, the task was created from the event, which then keeps its
 * own title and day.
 */
export const isMirror = (event: Pick<CalendarEvent, 'createdAt'>, task: Pick<Task, 'createdAt'>) =>
  !event.createdAt || event.createdAt >= task.createdAt

/** Returns a new event for a task. `pageId` is the page of the task. */
export function eventFor(task: Task, pageId: string, today: string): CalendarEvent {
  const { title, day } = mirrorOf(task, today)
  const now = new Date().toISOString()
  return {
    ...emptyEvent({ day, allDay: true }),
    // The task may come from a computer whose clock is ahead, and `isMirror` compares both times.
    createdAt: now < task.createdAt ? task.createdAt : now,
    title,
    notes: 'Follows a task.',
    taskId: task.id,
    linkPageId: pageId,
  }
}

/** Returns what has to change in the event so that it matches its task again, or null. */
export function eventPatch(
  event: CalendarEvent,
  task: Pick<Task, 'title' | 'dueDate' | 'status'>,
  today: string,
): Partial<CalendarEvent> | null {
  // Without a due date, the event moves to today every day. Once the task is done, it stays where it is.
  const start = dayOf(event.start)
  // On another computer, in another time zone, it may be tomorrow already. The two computers would move the event back
  // and forth forever.
  const defaultDay = isDone(task) || start === addDays(today, 1) ? start : today
  const { title, day } = mirrorOf(task, defaultDay)
  const patch: Partial<CalendarEvent> = event.title === title ? {} : { title }
  const days = daysBetween(start, day)
  if (days) {
    // Moves both ends, so that an event across midnight keeps its length.
    const shift = (moment: string) => addDays(dayOf(moment), days) + moment.slice(10)
    Object.assign(
      patch,
      event.allDay ? { start: day, end: day } : { start: shift(event.start), end: shift(event.end) },
    )
  }
  return Object.keys(patch).length > 0 ? patch : null
}
