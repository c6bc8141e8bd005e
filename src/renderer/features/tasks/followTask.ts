import { events } from '@/features/calendar/data'
import { todayISO } from '@/lib/dates'
import type { RowChange } from '@/workspace/records/changes/rowChange'
import type { ChangedPage } from '@/workspace/records/options'
import { catchUp } from './calendarMirror'
import type { Task } from './model'

/** Has a task's event follow a change that was made where the task's page is not open, such as on a dashboard. */
export function followTask(
  change: RowChange<Task>,
  { pageId, pageOf }: ChangedPage<Task>,
): Promise<unknown> | undefined {
  if (change.kind !== 'edit' || !('title' in change.after || 'dueDate' in change.after)) return undefined
  const { ids, rows } = pageOf(pageId)
  const task = rows().find(({ id }) => id === ids.current(change.id))
  if (!task?.calendar) return undefined
  return events
    .page(task.calendar.pageId)
    .update.mutateAsync({
      id: task.calendar.eventId,
      patch: (event) => catchUp(event, task, todayISO()) ?? {},
    })
    .catch(() => undefined) // The task's page catches up once it is open.
}
