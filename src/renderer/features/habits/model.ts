import { randomId } from '@/lib/ids'
import type { PropertyValues } from '@/workspace/records/types'

export interface HabitSchedule {
  kind: 'daily' | 'weekdays' | 'weekly'
  /** 0 is Sunday; read by "weekdays" only. */
  days: number[]
  /** Read by "weekly" only. */
  timesPerWeek: number
}

/** Counts by day; a day without an entry counts 0. */
export type HabitLog = Record<string, number>

export interface Habit {
  id: string
  title: string
  notes: string
  icon: string | null
  color: string | null
  tags: string[]
  schedule: HabitSchedule
  /** The count that makes a day done. */
  target: number
  /** What the count counts; empty means plain times. */
  unit: string
  log: HabitLog
  archived: boolean
  createdAt: string
  properties: PropertyValues
  isSample?: boolean | undefined
}

export function emptyHabit(fields: Partial<Habit> = {}): Habit {
  return {
    id: randomId('tmp-'),
    title: '',
    notes: '',
    icon: null,
    color: null,
    tags: [],
    schedule: { kind: 'daily', days: [1, 2, 3, 4, 5], timesPerWeek: 3 },
    target: 1,
    unit: '',
    log: {},
    archived: false,
    createdAt: new Date().toISOString(),
    properties: {},
    isSample: false,
    ...fields,
  }
}

const whole = (value: unknown) => Math.round(Number(value)) || 0

export function logCount(habit: Pick<Habit, 'log'>, day: string): number {
  return Math.max(0, whole(habit.log[day]))
}

export function targetOf(habit: Pick<Habit, 'target'>): number {
  return Math.max(1, whole(habit.target))
}

export function isDone(habit: Pick<Habit, 'log' | 'target'>, day: string): boolean {
  return logCount(habit, day) >= targetOf(habit)
}
