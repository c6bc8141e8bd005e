import { anyOf, oneOf, rowQuery, vocabulary } from '@/components/table/toolbar/rowQuery'
import { ascending, byName, missingLast } from '@/components/table/toolbar/sorting'
import { addDays, dayOf, daysUntil, epochOf, momentAt, toISO, type DayLike } from '@/lib/dates'
import { randomId } from '@/lib/ids'
import { clamp01, typedShare } from '@/lib/percent'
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
  /** Kept for the server, which makes the next task. */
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
  /** Focus time logged on the task; only the log-time call adds to it. */
  actualMinutes: number
  needsFocus: boolean
  /** Set by hand, 0 to 1; null is worked out. */
  progress: number | null
  goalId: string | null
  /** One step of the goal, or empty for the goal as a whole. */
  goalStepId: string
  /** Filled in by the server. */
  goalPageId: string | null
  calendar: CalendarLink | null
  /** Local moments "yyyy-MM-ddTHH:mm". */
  reminders: string[]
  subtasks: Subtask[]
  createdAt: string
  completedAt: string | null
  /** The task that the server has made to repeat this one. */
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

/** A task of its own with the same content. An event mirrors one task, so the calendar stays with the first. */
export function duplicateOf(task: Task): Task {
  const { id, createdAt, completedAt, nextTaskId, calendar, isSample } = emptyTask()
  const title = task.title && `${task.title} (copy)`
  return { ...task, id, createdAt, completedAt, nextTaskId, calendar, isSample, title }
}

export const emptySubtask = (title: string): Subtask => ({ id: randomId('s-', 6), title, done: false })

export const titleOf = ({ title }: Pick<Task, 'title'>) => title.trim() || 'Untitled task'

export const isDone = ({ status }: Pick<Task, 'status'>) => status === 'done'

/** What a press on a task's tick box changes. */
export const toggledDone = (task: Pick<Task, 'status'>): Pick<Task, 'status'> => ({
  status: isDone(task) ? 'todo' : 'done',
})

/** A change that finishes a task, with all its subtasks. Opened again, the task keeps their ticks. */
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

/** Focus time counts towards the estimate. */
export const tracksFocus = ({ needsFocus, effortMinutes }: Task) => needsFocus && (effortMinutes ?? 0) > 0

/** From 0 to 1, or null where nothing tells. What was set by hand wins. */
export function progressOf(task: Task): number | null {
  if (task.progress !== null) return clamp01(task.progress)
  if (task.subtasks.length > 0) return subtasksDone(task) / task.subtasks.length
  if (tracksFocus(task)) return clamp01(task.actualMinutes / (task.effortMinutes ?? 1))
  return isDone(task) ? 1 : null
}

export const progressIsAuto = ({ progress }: Pick<Task, 'progress'>) => progress === null

/** The change that a typed percentage means; 0 and nothing go back to worked-out progress. */
export const withProgress = (percent: string | number): Pick<Task, 'progress'> => ({
  progress: typedShare(percent),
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
  chosen: ({ tags }) => tags,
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
  firstSorts: [{ field: 'due', dir: 'asc' }],
  rank: (task) => Number(isDone(task)),
})

// Reminders: moments that the user chose, whatever becomes of the due day

export const reminderValue = (day: string, minute: number) =>
  momentAt(day, Math.min(Math.max(Math.round(minute), 0), DAY_MINUTES - 1))
export const reminderDay = (moment: string | null | undefined) => dayOf(moment ?? '')
export const reminderMinute = (moment: string | null | undefined) => minutesIn(moment)

/** In epoch milliseconds; not a number when it is no moment. */
export const reminderAt = (moment: string) => epochOf(moment) ?? NaN

/** Whatever was stored, as moments without repeats in their order. */
export function normalizeTaskReminders(list: unknown): string[] {
  if (!Array.isArray(list)) return []
  const moments = list
    .map((entry) => String(entry))
    .map((entry) => reminderValue(reminderDay(entry), reminderMinute(entry)))
  return [...new Set(moments)].filter((moment) => epochOf(moment) !== null).sort()
}

const MORNING = 9 * 60

/** Nine o'clock of the due day while that is ahead, else the next full hour. */
export function defaultTaskReminder(task?: Pick<Task, 'dueDate'> | null, now = new Date()): string {
  const morning = task?.dueDate && reminderValue(task.dueDate, MORNING)
  if (morning && reminderAt(morning) > now.getTime()) return morning
  return momentAt(toISO(now), (Number(clockOf(now).slice(0, 2)) + 1) * 60)
}

/** A new reminder beside the others, in steps of a quarter of an hour. */
export function nextTaskReminder(
  task?: Pick<Task, 'dueDate'> | null,
  existing: readonly string[] = [],
  now = new Date(),
): string {
  const taken = normalizeTaskReminders(existing)
  let moment = defaultTaskReminder(task, now)
  for (let step = 0; step < 96 && taken.includes(moment); step += 1) {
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
