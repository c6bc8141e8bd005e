import { randomId } from '@/lib/ids'
import type { CalendarLink, PropertyValues, RowLink } from '@/workspace/records/types'

export type TaskStatus = 'todo' | 'in_progress' | 'done'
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
  status: TaskStatus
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
    recurrence: null,
    blockedBy: [],
    properties: {},
    ...overrides,
  }
}
