import { events } from '@/features/calendar/data'
import type { CalendarEvent } from '@/features/calendar/model'
import { todayISO } from '@/lib/dates'
import type { RowChange } from '@/workspace/records/changes/rowChange'
import type { ChangedPage } from '@/workspace/records/options'
import type { CalendarLink } from '@/workspace/records/types'
import type { RowIds } from '@/workspace/records/ids'
import { catchUp, isMirror } from './calendarMirror'
import type { Task } from './model'

export type LinkedTask = Task & { calendar: CalendarLink }

export const isLinked = (task: Task): task is LinkedTask => task.calendar !== null

/** The last update of each event that had no effect. It is not sent again until the event or its task has changed. */
const asked = new Map<string, string>()

const names = ({ taskId }: CalendarEvent, id: string, taskIds: RowIds) =>
  taskIds.current(taskId ?? '') === taskIds.current(id)

/** Brings the event of a task in step with it. The task's page has `taskIds`. */
export async function followTask(task: LinkedTask, taskIds: RowIds, today = todayISO()): Promise<void> {
  const { pageId, eventId } = task.calendar
  const { ids, rows, update } = events.page(pageId)
  const known = rows().find(({ id }) => id === ids.current(eventId))
  // Somebody may have unlinked the event, and given it another name since.
  const patchOf = (event: CalendarEvent) =>
    names(event, task.id, taskIds) && isMirror(event, task) ? catchUp(event, task, today) : null
  if (known && !patchOf(known)) return
  try {
    const event = await update.mutateAsync({
      id: eventId,
      patch(event) {
        const patch = patchOf(event) ?? {}
        const wish = JSON.stringify([patch, event.title, event.start, event.end])
        if (asked.get(eventId) === wish) return {}
        asked.set(eventId, wish)
        return patch
      },
    })
    if (event && !patchOf(event)) asked.delete(eventId)
  } catch {
    // The task's page tries again when the event is another one.
  }
}

/** Tells the event that a change has parted from its task. */
function releaseEvent(change: RowChange<Task>, taskIds: RowIds): Promise<unknown>[] {
  const link = change.kind === 'edit' && 'calendar' in change.after && change.before.calendar
  if (!link) return []
  const patch = (event: CalendarEvent) =>
    names(event, change.id, taskIds) ? { taskId: null, linkPageId: null } : {}
  // An event that names a task which does not name it does no harm.
  const { update } = events.page(link.pageId)
  return [update.mutateAsync({ id: link.eventId, patch }).catch(() => undefined)]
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
  const rest = [...linked.map((task) => followTask(task, ids)), ...releaseEvent(change, ids)]
  return rest.length > 0 ? Promise.all(rest) : undefined
}
