/*
 * Turns the unfinished tasks of one page into reminder entries, one for each valid and distinct
 * time of a task.
 */
import { formatDayDate } from '@/lib/dates'
import { formatTime } from '@/lib/time'
import { isStoredId } from '@/workspace/records/ids'
import { placeOf, reminderBody, type Reminder, type WatchedPage } from '@/workspace/reminders'
import { tasks } from './data'
import { isDone, normalizeTaskReminders, reminderAt, reminderMinute, titleOf, type Task } from './model'

/**
 * Times are normalized before the keys are built, so a time stored twice gives one entry. `key`
 * contains the current task id, as in "p:t@2026-03-12T09:00"; `stableKey` uses `ids.key` instead,
 * which stays the same when the id changes.
 */
export function taskReminders(page: WatchedPage, rows: readonly Task[]): Reminder[] {
  const { ids } = tasks.page(page.id)
  return rows
    .filter((task) => !isDone(task))
    .flatMap((task) =>
      normalizeTaskReminders(task.reminders).map((moment) => ({
        key: `${page.id}:${task.id}@${moment}`,
        stableKey: `${page.id}:${ids.key(task.id)}@${moment}`,
        stored: isStoredId(task.id),
        isSample: task.isSample === true,
        at: reminderAt(moment),
        title: titleOf(task),
        body: reminderBody(
          placeOf(page),
          formatTime(reminderMinute(moment)),
          task.dueDate && `Due ${formatDayDate(task.dueDate)}`,
        ),
        source: 'taskReminders',
      })),
    )
}
