import { anyOf, oneOf, rowQuery, vocabulary } from '@/components/table/toolbar/rowQuery'
import { ascending, byName, missingLast } from '@/components/table/toolbar/sorting'
import { addDays, dayOf, daysUntil, epochOf, momentAt, toISO, type DayLike } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { clamp01, parsePercent } from '@/lib/percent'
import { STATUSES, statusMeta, type Status } from '@/lib/statuses'
import { DAY_MINUTES, minutesIn, SNAP_MINUTES } from '@/lib/time'
import { clockOf } from '@/lib/wallClock'
import type { CalendarLink, PropertyValues, RowLink } from '@/workspace/records/types'

export type TaskPriority = 'high' | 'medium' | 'low'

export interface Subtask {
  id: string
  title: string
  done: boolean
}

export interface Recurrence {
  every: 'day' | 'week' | 'month' | 'year'
  interval?: number | undefined
  /** The day of the month. Only the server uses it, for the next task. */
  day?: number | undefined
}

export interface Task {
  id: string
  title: string
  notes: string
  noteLink: RowLink | null
  status: Status
  priority: TaskPriority
  tags: string[]
  dueDate: string | null
  effortMinutes: number | null
  /** The logged focus time. Only `logTime` adds to it. */
  actualMinutes: number
  needsFocus: boolean
  /** From 0 to 1 if it was set by hand. Null if it is computed. */
  progress: number | null
  goalId: string | null
  /** A step of the goal; empty if the task stands for the whole goal. */
  goalStepId: string
  /** Set by the server. */
  goalPageId: string | null
  calendar: CalendarLink | null
  /** Local times such as "2026-03-12T09:00". */
  reminders: string[]
  subtasks: Subtask[]
  createdAt: string
  completedAt: string | null
  /** The task that the server has created to repeat this one. */
  nextTaskId: string | null
  recurrence: Recurrence | null
  blockedBy: string[]
  properties: PropertyValues
  isSample?: boolean | undefined
}

export function emptyTask(overrides: Partial<Task> = {}): Task {
  return {
    id: randomId('tmp-'),
    title: '',
    notes: '',
    noteLink: null,
    status: 'todo',
    priority: 'medium',
    tags: [],
    dueDate: null,
    effortMinutes: null,
    actualMinutes: 0,
    needsFocus: false,
    progress: null,
    goalId: null,
    goalStepId: '',
    goalPageId: null,
    calendar: null,
    reminders: [],
    subtasks: [],
    createdAt: new Date().toISOString(),
    completedAt: null,
    nextTaskId: null,
    recurrence: null,
    blockedBy: [],
    properties: {},
    ...overrides,
  }
}

/** Returns a new task with the same content, but without the calendar: an event follows only one task. */
export function duplicateOf(task: Task): Task {
  const { id, createdAt, completedAt, nextTaskId, calendar, isSample } = emptyTask()
  const title = task.title && `${task.title} (copy)`
  return { ...task, id, createdAt, completedAt, nextTaskId, calendar, isSample, title }
}

export const emptySubtask = (title: string): Subtask => ({ id: randomId('s-', 6), title, done: false })

export const titleOf = ({ title }: Pick<Task, 'title'>) => title.trim() || 'Untitled task'

export const isDone = ({ status }: Pick<Task, 'status'>) => status === 'done'

/** Returns the patch that ticks or unticks a task. */
export const toggledDone = (task: Pick<Task, 'status'>): Pick<Task, 'status'> => ({
  status: isDone(task) ? 'todo' : 'done',
})

/** If a patch completes a task, adds that all subtasks are done. If the task is reopened, they stay done. */
export const withSubtasksDone = (patch: Partial<Task>, task: Task): Partial<Task> =>
  patch.status === 'done' && !isDone(task)
    ? { ...patch, subtasks: task.subtasks.map((each) => ({ ...each, done: true })) }
    : patch

// Priority

interface Priority {
  id: TaskPriority
  label: string
  color: string
  rank: number
}

const MEDIUM = { id: 'medium', label: 'Medium', color: 'amber', rank: 1 } as const
export const PRIORITIES: readonly Priority[] = [
  { id: 'high', label: 'High', color: 'red', rank: 0 },
  MEDIUM,
  { id: 'low', label: 'Low', color: 'sky', rank: 2 },
]
export const priorityMeta = (id: string | null | undefined): Priority =>
  PRIORITIES.find((priority) => priority.id === id) ?? MEDIUM

// Progress

export const subtasksDone = ({ subtasks }: Pick<Task, 'subtasks'>) =>
  subtasks.filter(({ done }) => done).length

/** Whether the progress is computed from the logged focus time and the estimate. */
export const tracksFocus = ({ needsFocus, effortMinutes }: Task) => needsFocus && (effortMinutes ?? 0) > 0

/** Returns a number from 0 to 1, or null if the progress is unknown. A value that was set by hand takes precedence. */
export function progressOf(task: Task): number | null {
  if (task.progress !== null) return clamp01(task.progress)
  if (task.subtasks.length > 0) return subtasksDone(task) / task.subtasks.length
  if (tracksFocus(task)) return clamp01(task.actualMinutes / (task.effortMinutes ?? 1))
  return isDone(task) ? 1 : null
}

export const progressIsAuto = ({ progress }: Pick<Task, 'progress'>) => progress === null

/** Returns the patch for a typed percentage. 0 or an empty text returns to the computed progress. */
export const withProgress = (percent: string | number): Pick<Task, 'progress'> => ({
  progress: parsePercent(percent),
})

// Due days

export const isOverdue = (task: Pick<Task, 'status' | 'dueDate'>, today: DayLike = new Date()) =>
  !isDone(task) && daysUntil(task.dueDate, today) < 0

// Search, filters and sorts

export interface TaskFilters {
  due: string | null
  statuses: readonly string[]
  priorities: readonly string[]
  focus: readonly string[]
  tags: readonly string[]
}

const within = (days: number) => (task: Task, today: DayLike) => {
  const ahead = daysUntil(task.dueDate, today)
  return ahead >= 0 && ahead <= days
}

export const TASK_QUERY = rowQuery<Task, TaskFilters>({
  texts: ({ title, notes, subtasks }) => [title, notes, ...subtasks.map((each) => each.title)],
  valueIds: ({ tags }) => tags,
  filters: {
    due: oneOf('Due date', [
      { id: 'overdue', label: 'Overdue', passes: isOverdue },
      { id: 'today', label: 'Today', passes: within(0) },
      { id: 'week', label: 'This week', passes: within(7) },
      { id: 'month', label: 'This month', passes: within(31) },
      { id: 'none', label: 'No due date', passes: ({ dueDate }) => !dueDate },
    ]),
    statuses: anyOf('Status', STATUSES, ({ status }) => [status]),
    priorities: anyOf('Priority', PRIORITIES, ({ priority }) => [priority]),
    focus: anyOf(
      'Focus',
      [
        { id: 'yes', label: 'Needs focus' },
        { id: 'no', label: 'No focus flag' },
      ],
      ({ needsFocus }) => [needsFocus ? 'yes' : 'no'],
    ),
    tags: anyOf('Tag', vocabulary, ({ tags }) => tags),
  },
  sorts: {
    due: { label: 'Due date', compare: missingLast((task) => task.dueDate) },
    priority: { label: 'Priority', compare: ascending((task) => priorityMeta(task.priority).rank) },
    status: { label: 'Status', compare: ascending((task) => statusMeta(task.status).rank) },
    title: { label: 'Title', compare: missingLast((task) => task.title, byName) },
    effort: { label: 'Effort', compare: missingLast((task) => task.effortMinutes) },
    progress: { label: 'Progress', compare: missingLast(progressOf) },
    created: { label: 'Created', compare: ascending((task) => task.createdAt) },
  },
  defaultSorts: [{ field: 'due', dir: 'asc' }],
  rank: (task) => Number(isDone(task)),
})

// Reminders, which don't depend on the due date

export const reminderValue = (day: string, minute: number) =>
  momentAt(day, Math.min(Math.max(Math.round(minute), 0), DAY_MINUTES - 1))
export const reminderDay = (moment: string | null | undefined) => dayOf(moment ?? '')
export const reminderMinute = (moment: string | null | undefined) => minutesIn(moment)

/** Returns milliseconds since 1970, or NaN if the text is no valid time. */
export const reminderAt = (moment: string) => epochOf(moment) ?? NaN

/** Returns valid reminders in order and without duplicates, whatever is stored. */
export function normalizeTaskReminders(list: unknown): string[] {
  if (!Array.isArray(list)) return []
  const moments = list
    .map((entry) => String(entry))
    .map((entry) => reminderValue(reminderDay(entry), reminderMinute(entry)))
  return [...new Set(moments)].filter((moment) => epochOf(moment) !== null).sort()
}

const MORNING = 9 * 60

/** Returns 9:00 on the due date if that is still to come, or else the next full hour. */
export function defaultTaskReminder(task?: Pick<Task, 'dueDate'> | null, now = new Date()): string {
  const morning = task?.dueDate && reminderValue(task.dueDate, MORNING)
  if (morning && reminderAt(morning) > now.getTime()) return morning
  return momentAt(toISO(now), (Number(clockOf(now).slice(0, 2)) + 1) * 60)
}

/** Returns the time for an additional reminder: the first free one, in steps of a quarter of an hour. */
export function nextTaskReminder(
  task?: Pick<Task, 'dueDate'> | null,
  existing: readonly string[] = [],
  now = new Date(),
): string {
  const used = normalizeTaskReminders(existing)
  let moment = defaultTaskReminder(task, now)
  for (let step = 0; step < 96 && used.includes(moment); step += 1) {
    const minute = reminderMinute(moment) + SNAP_MINUTES
    moment =
      minute < DAY_MINUTES
        ? reminderValue(dayOf(moment), minute)
        : reminderValue(addDays(dayOf(moment), 1), 0)
  }
  return moment
}

// Repeating

export const RECURRENCE_UNITS = [
  { id: 'day', label: 'Day', plural: 'days' },
  { id: 'week', label: 'Week', plural: 'weeks' },
  { id: 'month', label: 'Month', plural: 'months' },
  { id: 'year', label: 'Year', plural: 'years' },
] as const

export function describeRecurrence(rule: Recurrence | null | undefined): string | null {
  const unit = RECURRENCE_UNITS.find(({ id }) => id === rule?.every)
  if (!unit) return null
  const interval = rule?.interval ?? 1
  return interval === 1 ? `Every ${unit.label.toLowerCase()}` : `Every ${interval} ${unit.plural}`
}
