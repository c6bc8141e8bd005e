import { moveSessionTask } from '@/features/focus/runningSession'
import { ApiError, api } from '@/lib/server/api'
import { queryClient } from '@/lib/queryClient'
import type { Keyed } from '@/workspace/records/page'
import { createRecords } from '@/workspace/records/records'
import { rowPath, withKey } from '@/workspace/records/wire/rest'
import { completion } from '@/workspace/records/rows'
import {
  asId,
  idOrNull,
  or,
  orList,
  orMap,
  orNull,
  orText,
  orWords,
  wireForm,
  type Wire,
} from '@/workspace/records/wire/wireForm'
import { onPage } from '@/workspace/records/sending/send'
import { followTasks } from './followTask'
import type { Task } from './model'

const PATH = '/api/tasks/'

const form = wireForm<Task>(
  (set) => {
    set('title', 'title')
    set('notes', 'notes', orWords)
    set('status', 'status')
    set('priority', 'priority')
    set('tags', 'tags')
    set('due_date', 'dueDate')
    set('effort_minutes', 'effortMinutes')
    set('progress_fraction', 'progress')
    set('needs_focus', 'needsFocus')
    set('goal', 'goalId', orNull)
    set('goal_step', 'goalStepId', orText)
    set('subtasks', 'subtasks')
    set('reminders', 'reminders', orList)
    // Two columns, so that the server can clear them when the event is deleted.
    set('calendar_page_id', 'calendar', (link) => link?.pageId ?? null)
    set('calendar_event_id', 'calendar', (link) => link?.eventId ?? null)
    set('note_link', 'noteLink', orNull)
    set('recurrence', 'recurrence')
    set('blocked_by', 'blockedBy')
    set('properties', 'properties', orMap)
  },
  (wire) => ({
    id: asId(wire.id),
    title: wire.title as string,
    notes: or(wire.notes, ''),
    noteLink: or(wire.note_link, null),
    status: wire.status as Task['status'],
    priority: wire.priority as Task['priority'],
    tags: or(wire.tags, []),
    dueDate: or(wire.due_date, null),
    effortMinutes: or(wire.effort_minutes, null),
    actualMinutes: or(wire.actual_minutes, 0),
    needsFocus: Boolean(wire.needs_focus),
    progress: or(wire.progress_fraction, null),
    goalId: idOrNull(wire.goal),
    goalStepId: or(wire.goal_step, ''),
    goalPageId: or(wire.goal_page, null),
    calendar: wire.calendar_event_id
      ? { pageId: asId(wire.calendar_page_id), eventId: asId(wire.calendar_event_id) }
      : null,
    reminders: or(wire.reminders, []),
    subtasks: or(wire.subtasks, []),
    createdAt: wire.created_at as string,
    completedAt: or(wire.completed_at, null),
    nextTaskId: idOrNull(wire.next_task),
    recurrence: or(wire.recurrence, null),
    blockedBy: or(wire.blocked_by, []),
    properties: or(wire.properties, {}),
    isSample: or(wire.is_sample, false),
  }),
)

async function sendTime(taskId: string, minutes: number, key: string): Promise<Task | null> {
  try {
    const path = withKey(`${rowPath(PATH, taskId)}log-time/`, key)
    const task = form.fromWire(await api.post<Wire>(path, { minutes }))
    // Somebody else has moved it to another page.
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
  brought: (task) => ({ completed_at: task.completedAt, actual_minutes: task.actualMinutes }),
  stamp: completion,
  // The server makes the next task of a repeating one.
  spreads: ({ status }, { recurrence }) => status === 'done' && recurrence !== null,
  next: ({ status, nextTaskId }) => (status === 'done' ? nextTaskId : null),
  add: sendTime,
  taken(change, page) {
    // The server may have ticked a goal's step, or taken that back with an undo.
    if (change.kind === 'list' ? change.turn : change.kind === 'edit' && change.after.status === 'done')
      void queryClient.invalidateQueries({ queryKey: ['goals'] }, { cancelRefetch: false })
    return followTasks(change, page)
  },
  moved: ({ id }, pageId, from) => moveSessionTask(from, id, pageId),
  // The event belongs to the original and would move with the copy.
  copied: (task) => ({ ...task, calendar: null }),
})

interface TaskTime extends Keyed {
  pageId: string
  taskId: string
  minutes: number
}

/** Adds focus time to a task; a task that is gone answers nothing. */
export const logTime = onPage(({ pageId, taskId, minutes, key }: TaskTime) => [
  tasks.page(pageId).add,
  { id: taskId, amount: Math.max(0, Math.round(minutes)), key },
])
