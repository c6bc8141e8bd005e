import { events } from '@/features/calendar/data'
import { todayISO } from '@/lib/dates'
import type { RowChange } from '@/workspace/records/merge/change'
import type { PageOf } from '@/workspace/records/page'
import { catchUp } from './calendarMirror'
import type { Task } from './model'

/** Has a task's event follow a change that was made where the task's page is not open, such as on a dashboard. */
export function followTask(
  { before, after }: RowChange<Task>,
  pageId: string,
  pageOf: PageOf<Task>,
): Promise<unknown> | undefined {
  if (!before || !after || !('title' in after || 'dueDate' in after)) return undefined
  const { ids, rows } = pageOf(pageId)
  const task = rows().find(({ id }) => id === ids.current(after.id))
  if (!task?.calendar) return undefined
  return events
    .page(task.calendar.pageId)
    .update.mutateAsync({
      id: task.calendar.eventId,
      patch: (event) => catchUp(event, task, todayISO()) ?? {},
    })
    .catch(() => undefined) // The task's page catches up once it is open.
}
