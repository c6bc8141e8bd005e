import { emptyEvent, type CalendarEvent } from '@/features/calendar/model'
import { addDays, asDateOnly, dayOf, daysBetween } from '@/lib/dates'
import { isDone, titleOf, type Task } from './model'

/** A task on a calendar: its event takes title and day from the task, never the other way round. */
function mirrorOf(task: Pick<Task, 'title' | 'dueDate'>, today: string) {
  return { title: titleOf(task), day: asDateOnly(task.dueDate) ?? today }
}

/** An event that was there first, and had the task made of it, has a name and a day of its own. */
export const isMirror = (event: Pick<CalendarEvent, 'createdAt'>, task: Pick<Task, 'createdAt'>) =>
  !event.createdAt || event.createdAt >= task.createdAt

/** The event that stands for a task of the given page. */
export function eventFor(task: Task, pageId: string, today: string): CalendarEvent {
  const { title, day } = mirrorOf(task, today)
  const now = new Date().toISOString()
  return {
    ...emptyEvent({ day, allDay: true }),
    // The task may be of another machine, whose clock is ahead.
    createdAt: now < task.createdAt ? task.createdAt : now,
    title,
    notes: 'Follows a task.',
    taskId: task.id,
    linkPageId: pageId,
  }
}

/** What has to change for the event to follow its task again; null when it does. */
export function catchUp(
  event: CalendarEvent,
  task: Pick<Task, 'title' | 'dueDate' | 'status'>,
  today: string,
): Partial<CalendarEvent> | null {
  // Without a due day it waits on today's date until it is done, and then stays where it is.
  const start = dayOf(event.start)
  // Where another computer is it may be tomorrow already: the two would take the event from each other without end.
  const waitsFor = isDone(task) || start === addDays(today, 1) ? start : today
  const { title, day } = mirrorOf(task, waitsFor)
  const patch: Partial<CalendarEvent> = event.title === title ? {} : { title }
  const days = daysBetween(start, day)
  if (days) {
    // Both ends go the same way, so an event past midnight keeps its length.
    const shift = (moment: string) => addDays(dayOf(moment), days) + moment.slice(10)
    Object.assign(
      patch,
      event.allDay ? { start: day, end: day } : { start: shift(event.start), end: shift(event.end) },
    )
  }
  return Object.keys(patch).length > 0 ? patch : null
}
