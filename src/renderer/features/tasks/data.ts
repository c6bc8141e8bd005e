/*
 * Defines how tasks are stored: how each field maps to the wire, which requests are sent, and what
 * else has to change with a task. `form` translates in both directions and is spread into
 * `createRecords`, which provides the collection that the rest of the feature uses. Confirmed
 * changes go on to the goals and to the linked calendar event, and a move goes on to the running
 * focus session. Focus time takes a route of its own, from `logTime` through the `addTime` of the
 * page to `sendTime`.
 */
import { moveSessionTask } from '@/features/focus/runningSession'
import { ApiError, api } from '@/lib/server/api'
import { queryClient } from '@/lib/queryClient'
import { flagOr, numberOr, recordOrNull, textOr, type Reader } from '@/lib/readers'
import { canonicalStatus } from '@/lib/statuses'
import type { Idempotent } from '@/workspace/records/rowCollection'
import { byNames } from '@/workspace/records/byNames'
import { createRecords } from '@/workspace/records/records'
import { rowPath, withIdempotencyKey } from '@/workspace/records/wire/rest'
import { completion } from '@/workspace/records/rows'
import {
  calendarLink,
  field,
  fromServer,
  idOrNull,
  list,
  ownProperties,
  picked,
  rowLink,
  text,
  wireForm,
  words,
  type Wire,
} from '@/workspace/records/wire/wireForm'
import { onPage } from '@/workspace/records/sending/send'
import { syncEvents } from './syncEvents'
import type { Recurrence, Task } from './model'
import { readTaskSettings } from './settings'

const PATH = '/api/tasks/'

const readRecurrence = recordOrNull<Recurrence>({
  every: textOr('day') as Reader<Recurrence['every']>,
  interval: numberOr(undefined),
  day: numberOr(undefined),
})

/**
 * Most entries give the wire name, then a default, then a reader for the value. Those in
 * `fromServer` are determined by the server, such as the logged time, which grows through
 * `sendTime` and not through an edit.
 */
const form = wireForm<Task>({
  title: text('title'),
  notes: words('notes'),
  noteLink: rowLink('note_link'),
  status: field('status', 'todo', canonicalStatus),
  priority: field('priority', 'medium'),
  tags: picked('tags', []),
  dueDate: picked('due_date', null),
  effortMinutes: field('effort_minutes', null, numberOr(null)),
  actualMinutes: fromServer(field('actual_minutes', 0)),
  needsFocus: field('needs_focus', false),
  progress: field('progress_fraction', null, numberOr(null)),
  goalId: idOrNull('goal'),
  goalStepId: picked('goal_step', ''),
  goalPageId: fromServer(picked('goal_page', null)),
  calendar: calendarLink,
  reminders: picked('reminders', []),
  subtasks: list('subtasks', { title: 'text' }, { title: textOr(''), done: flagOr(false) }),
  completedAt: fromServer(picked('completed_at', null)),
  nextTaskId: fromServer(idOrNull('next_task')),
  recurrence: field('recurrence', null, readRecurrence),
  blockedBy: picked('blocked_by', []),
  properties: ownProperties,
})

/**
 * Resolves to the updated task, or to null if the server no longer knows it. Other errors are
 * passed on, so that the caller can tell a failed request from a deleted task.
 */
async function sendTime(taskId: string, minutes: number, key: string): Promise<Task | null> {
  try {
    // The key stays the same when a request is repeated, so the server can recognise it and count
    // the minutes once.
    const path = withIdempotencyKey(`${rowPath(PATH, taskId)}log-time/`, key)
    const task = form.fromWire(await api.post<Wire>(path, { minutes }))
    // Somebody else has moved the task to another page, where it has a new id.
    if (task.id !== taskId)
      void queryClient.invalidateQueries({ queryKey: ['tasks'] }, { cancelRefetch: false })
    return task
  } catch (error) {
    if (error instanceof ApiError && error.status === 404) return null
    throw error
  }
}

export const tasks = createRecords<Task>({
  ...form,
  name: 'tasks',
  linksTo: ['goals', 'notes', 'calendar'],
  key: 'tasks',
  path: PATH,
  bulkKey: 'tasks',
  noun: 'task',
  remapIds: byNames(readTaskSettings, 'tags', 'tags'),
  // An import has to send these two itself, because the form treats them as values of the server.
  imported: (task) => ({ completed_at: task.completedAt, actual_minutes: task.actualMinutes }),
  stamp: completion,
  // The server creates the next task of a repeating one.
  affectsOthers: ({ status }, { recurrence }) => status === 'done' && recurrence !== null,
  // Reopening a task makes this null, even if `nextTaskId` is still set.
  next: ({ status, nextTaskId }) => (status === 'done' ? nextTaskId : null),
  addTime: sendTime,
  onConfirmed(change, page) {
    // The server may have ticked a step of a goal, or undone that.
    if (change.kind === 'list' ? change.turn : change.kind === 'edit' && change.after.status === 'done')
      void queryClient.invalidateQueries({ queryKey: ['goals'] }, { cancelRefetch: false })
    // Runs for every confirmed change, not just for completed tasks, because a new title or due
    // date also changes the event.
    return syncEvents(change, page)
  },
  // `id` is the new id and `from` refers to the task before the move. Without this, a running
  // session would keep pointing to an id that is gone.
  onMove: ({ id }, pageId, from) => moveSessionTask(from, id, pageId),
  // The event belongs to the original, and would otherwise follow the copy.
  copied: (task) => ({ ...task, calendar: null }),
})

interface TaskTime extends Idempotent {
  pageId: string
  taskId: string
  /**
   * `logTime` rounds this and raises negative values to 0, so 12.6 is sent as 13 and -3 as 0.
   */
  minutes: number
}

/** Adds focus time to a task. Resolves to null if the task has been deleted. */
export const logTime = onPage(({ pageId, taskId, minutes, key }: TaskTime) => [
  tasks.page(pageId).addTime,
  { id: taskId, amount: Math.max(0, Math.round(minutes)), key },
])
