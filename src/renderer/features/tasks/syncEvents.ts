import { events } from '@/features/calendar/data'
import type { CalendarEvent } from '@/features/calendar/model'
import { todayISO } from '@/lib/dates'
import type { RowChange } from '@/workspace/records/changes/rowChange'
import type { ChangedPage } from '@/workspace/records/options'
import type { CalendarLink } from '@/workspace/records/types'
import type { RowIds } from '@/workspace/records/ids'
import { eventPatch, isMirror } from './calendarMirror'
import type { Task } from './model'

export type LinkedTask = Task & { calendar: CalendarLink }

export const isLinked = (task: Task): task is LinkedTask => task.calendar !== null

/** The last update of each event that had no effect. It is not sent again until the event or its task has changed. */
const ineffectiveUpdates = new Map<string, string>()

const isLinkedTo = ({ taskId }: CalendarEvent, id: string, taskIds: RowIds) =>
  taskIds.current(taskId ?? '') === taskIds.current(id)

/** Updates the event of a task if it no longer matches. `taskIds` belong to the page of the task. */
export async function syncEvent(task: LinkedTask, taskIds: RowIds, today = todayISO()): Promise<void> {
  const { pageId, eventId } = task.calendar
  const { ids, rows, update } = events.page(pageId)
  const cached = rows().find(({ id }) => id === ids.current(eventId))
  // Somebody may have unlinked the event, and renamed it since.
  const patchOf = (event: CalendarEvent) =>
    isLinkedTo(event, task.id, taskIds) && isMirror(event, task) ? eventPatch(event, task, today) : null
  if (cached && !patchOf(cached)) return
  try {
    const event = await update.mutateAsync({
      id: eventId,
      patch(event) {
        const patch = patchOf(event) ?? {}
        const updateKey = JSON.stringify([patch, event.title, event.start, event.end])
        if (ineffectiveUpdates.get(eventId) === updateKey) return {}
        ineffectiveUpdates.set(eventId, updateKey)
        return patch
      },
    })
    if (event && !patchOf(event)) ineffectiveUpdates.delete(eventId)
  } catch {
    // The page of the task tries again when the event has changed.
  }
}

/** If a change has unlinked a task from its event, removes the link from the event as well. */
function unlinkEvent(change: RowChange<Task>, taskIds: RowIds): Promise<unknown>[] {
  const link = change.kind === 'edit' && 'calendar' in change.after && change.before.calendar
  if (!link) return []
  const patch = (event: CalendarEvent) =>
    isLinkedTo(event, change.id, taskIds) ? { taskId: null, linkPageId: null } : {}
  // A failure is ignored: an event with an old link to a task does no harm.
  const { update } = events.page(link.pageId)
  return [update.mutateAsync({ id: link.eventId, patch }).catch(() => undefined)]
}

/** Returns the ids of the tasks whose title or due date has changed. Undo and imports change many at once. */
function changedTaskIds(change: RowChange<Task>): string[] {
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

/** Updates the events of all tasks that a change has affected, even if no page is open. */
export function syncEvents(
  change: RowChange<Task>,
  { pageId, pageOf }: ChangedPage<Task>,
): Promise<unknown> | undefined {
  const { ids, rows } = pageOf(pageId)
  const changed = new Set(changedTaskIds(change).map(ids.current))
  const linked = rows()
    .filter(isLinked)
    .filter(({ id }) => changed.has(id))
  const updates = [...linked.map((task) => syncEvent(task, ids)), ...unlinkEvent(change, ids)]
  return updates.length > 0 ? Promise.all(updates) : undefined
}
