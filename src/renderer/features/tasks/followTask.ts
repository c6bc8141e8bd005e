import { events } from '@/features/calendar/data'
import { todayISO } from '@/lib/dates'
import type { RowChange } from '@/workspace/records/changes/rowChange'
import type { ChangedPage } from '@/workspace/records/options'
import type { CalendarLink } from '@/workspace/records/types'
import { catchUp } from './calendarMirror'
import type { Task } from './model'

export type LinkedTask = Task & { calendar: CalendarLink }

export const isLinked = (task: Task): task is LinkedTask => task.calendar !== null

/** What an event was asked last, unless it did so. It is not asked again before it or its task is another one. */
const asked = new Map<string, string>()

/** Brings the event of a task in step with it. */
export async function followTask(task: LinkedTask, today = todayISO()): Promise<void> {
  const { pageId, eventId } = task.calendar
  const { ids, rows, update } = events.page(pageId)
  const known = rows().find(({ id }) => id === ids.current(eventId))
  if (known && !catchUp(known, task, today)) return
  try {
    const event = await update.mutateAsync({
      id: eventId,
      patch(event) {
        const patch = catchUp(event, task, today) ?? {}
        const wish = JSON.stringify([patch, event.title, event.start, event.end])
        if (asked.get(eventId) === wish) return {}
        asked.set(eventId, wish)
        return patch
      },
    })
    if (event && !catchUp(event, task, today)) asked.delete(eventId)
  } catch {
    // The task's page tries again when the event is another one.
  }
}

/** The tasks that have another name or day after a change. Undo and files change many at once. */
function renamedOrMoved(change: RowChange<Task>): string[] {
  switch (change.kind) {
    case 'edit':
      return 'title' in change.after || 'dueDate' in change.after ? [change.id] : []
    case 'list': {
      const old = new Map(change.before.map((task) => [task.id, task]))
      const differs = ({ id, title, dueDate }: Task) => {
        const before = old.get(id)
        return before !== undefined && (before.title !== title || before.dueDate !== dueDate)
      }
      return change.after.filter(differs).map(({ id }) => id)
    }
    case 'create':
    case 'remove':
    case 'move':
    case 'add':
      return []
  }
}

/** Has the events of tasks follow a change, wherever it was made. */
export function followTasks(
  change: RowChange<Task>,
  { pageId, pageOf }: ChangedPage<Task>,
): Promise<unknown> | undefined {
  const { ids, rows } = pageOf(pageId)
  const changed = new Set(renamedOrMoved(change).map(ids.current))
  const linked = rows()
    .filter(isLinked)
    .filter(({ id }) => changed.has(id))
  return linked.length > 0 ? Promise.all(linked.map((task) => followTask(task))) : undefined
}
