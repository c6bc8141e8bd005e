import { anyOf, oneOf, rowQuery, vocabulary, type Condition } from '@/components/table/toolbar/rowQuery'
import { ascending, byName, missingLast } from '@/components/table/toolbar/sorting'
import { counted } from '@/lib/counted'
import {
  addDays,
  asDateOnly,
  daysBetween,
  daysFrom,
  startOfWeek,
  todayISO,
  weekdayOf,
  type DayLike,
} from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { clamp01 } from '@/lib/percent'
import { getSettings } from '@/lib/settings/appSettings'
import type { PropertyValues } from '@/workspace/records/types'

export interface HabitSchedule {
  kind: 'daily' | 'weekdays' | 'weekly'
  /** 0 is Sunday. Only used if `kind` is "weekdays". */
  days: number[]
  /** Only used if `kind` is "weekly". */
  timesPerWeek: number
}

/** The count of each day. A day without an entry counts as 0. */
type HabitLog = Record<string, number>

export interface Habit {
  id: string
  title: string
  notes: string
  icon: string | null
  color: string | null
  tags: string[]
  schedule: HabitSchedule
  /** The count at which a day is done. */
  target: number
  /** What is counted, such as "pages". Empty if only the times are counted. */
  unit: string
  log: HabitLog
  archived: boolean
  createdAt: string
  properties: PropertyValues
  isSample?: boolean | undefined
}

export const DAILY: HabitSchedule = { kind: 'daily', days: [1, 2, 3, 4, 5], timesPerWeek: 3 }

export function emptyHabit(fields: Partial<Habit> = {}): Habit {
  return {
    id: randomId('tmp-'),
    title: '',
    notes: '',
    icon: null,
    color: null,
    tags: [],
    schedule: DAILY,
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

/** Returns a new habit with the same content, but without the history. */
export function duplicateOf(habit: Habit): Habit {
  const { id, createdAt, isSample, log } = emptyHabit()
  return { ...habit, id, createdAt, isSample, log, title: habit.title && `${habit.title} (copy)` }
}

export const titleOf = ({ title }: Pick<Habit, 'title'>) => title.trim() || 'Untitled habit'

/**
 * Caches the results of a function for each habit. Every change creates a new habit object, so a long history is read
 * only once, however many cells, sorts and statistics need it.
 */
function memoizeByHabit<Args extends readonly (string | number)[], Result>(
  compute: (habit: Habit, ...args: Args) => Result,
) {
  const cache = new WeakMap<Habit, Map<string, Result>>()
  return (habit: Habit, ...args: Args): Result => {
    const results = cache.get(habit) ?? new Map<string, Result>()
    if (results.size === 0) cache.set(habit, results)
    // In another time zone, a habit may have been created on another day.
    const key = [getSettings().timeZone, ...args].join(' ')
    let result = results.get(key)
    if (result === undefined) {
      result = compute(habit, ...args)
      results.set(key, result)
    }
    return result
  }
}

// Schedule

export const SCHEDULE_KINDS = [
  { id: 'daily', label: 'Every day', color: 'green' },
  { id: 'weekdays', label: 'Certain days', color: 'blue' },
  { id: 'weekly', label: 'Times a week', color: 'violet' },
] as const

/** The index is the number of the day, so Sunday is 0. */
export const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const

export const clampWhole = (value: number, min: number, max: number) =>
  Math.min(Math.max(Math.round(value), min), max)

/** Returns a valid schedule with at least one day, whatever is stored. */
export const scheduleOf = memoizeByHabit((habit): HabitSchedule => {
  const stored = habit.schedule as Partial<HabitSchedule> | null
  const days = [...(stored?.days ?? [])].sort((a, b) => a - b)
  return {
    kind: SCHEDULE_KINDS.find(({ id }) => id === stored?.kind)?.id ?? 'daily',
    days: days.length > 0 ? days : DAILY.days,
    timesPerWeek: clampWhole(stored?.timesPerWeek ?? DAILY.timesPerWeek, 1, 7),
  }
})

export function describeSchedule(habit: Habit): string {
  const { kind, days, timesPerWeek } = scheduleOf(habit)
  if (kind === 'weekly') return `${timesPerWeek}× a week`
  if (kind === 'daily' || days.length === 7) return 'Every day'
  return days.map((day) => WEEKDAYS[day]).join(', ')
}

type DayKind = 'required' | 'optional' | 'off'

/** Returns whether the schedule asks for this day. A weekly habit can be done on any day, so all are optional. */
export function dayKind(habit: Habit, day: string): DayKind {
  const { kind, days } = scheduleOf(habit)
  if (kind === 'weekly') return 'optional'
  return kind === 'daily' || days.includes(weekdayOf(day)) ? 'required' : 'off'
}

// Counts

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

export const totalLogged = ({ log }: Pick<Habit, 'log'>) =>
  Object.keys(log).reduce((sum, day) => sum + logCount({ log }, day), 0)

/** Adds one, removes one, or fills the day up to the target. */
export type LogStep = 1 | -1 | 'fill'

/** Returns the new count of a day. Beyond the target it starts again at 0. */
export function countAfter(habit: Pick<Habit, 'log' | 'target'>, day: string, step: LogStep): number {
  const target = targetOf(habit)
  if (step === 'fill') return isDone(habit, day) ? 0 : target
  const next = logCount(habit, day) + step
  if (next > target) return 0
  return next < 0 ? target : next
}

export function withLog({ log }: Pick<Habit, 'log'>, day: string, count: number): HabitLog {
  const others = Object.entries(log).filter(([each]) => each !== day)
  return Object.fromEntries(count > 0 ? [...others, [day, count]] : others)
}

/** Returns a patch that is computed from the latest row, since clicks may be faster than rendering. */
export const withLogStep =
  (day: string, step: LogStep) =>
  (habit: Habit): Pick<Habit, 'log'> => ({ log: withLog(habit, day, countAfter(habit, day, step)) })

// States of a day

/** The day on which the habit was created. Nothing is due before it. Empty if it is not known. */
const firstDay = memoizeByHabit((habit) => asDateOnly(habit.createdAt) ?? '')

export type DayState = 'done' | 'before' | 'partial' | 'off' | 'future' | 'due' | 'missed'

export function dayState(habit: Habit, day: string, today: string): DayState {
  const kind = dayKind(habit, day)
  if (isDone(habit, day)) return 'done'
  if (logCount(habit, day) > 0) return 'partial'
  if (day < firstDay(habit)) return 'before'
  if (kind === 'off') return 'off'
  if (day > today) return 'future'
  if (day === today) return 'due'
  return kind === 'required' ? 'missed' : 'off'
}

// Streaks and rates

/** Streaks are counted back this many days at most. */
const STREAK_DAYS = 1826

const later = (a: string, b: string) => (a > b ? a : b)

const dayLists = new Map<string, readonly string[]>()

/**
 * Returns consecutive days. They are cached, since all habits need the same lists, and creating one takes longer than
 * reading a log.
 */
function consecutiveDays(from: string, count: number): readonly string[] {
  const key = `${from} ${count}`
  const days = dayLists.get(key) ?? daysFrom(from, count)
  dayLists.set(key, days)
  return days
}

const weekDoneCount = memoizeByHabit(
  (habit, start: string) => consecutiveDays(start, 7).filter((day) => isDone(habit, day)).length,
)

/** Whether the week of this day has enough done days. */
function weekMet(habit: Habit, day: string, weekStartsOn = 1): boolean {
  return weekDoneCount(habit, startOfWeek(day, weekStartsOn)) >= scheduleOf(habit).timesPerWeek
}

export const streakUnit = (habit: Habit) => (scheduleOf(habit).kind === 'weekly' ? 'week' : 'day')

/** Returns whether each due day in this period was done, in order, or each week for a weekly habit. */
function dueResults(habit: Habit, from: string, to: string, weekStartsOn: number): boolean[] {
  const start = later(from, firstDay(habit))
  if (start > to) return []
  const { kind, days } = scheduleOf(habit)
  if (kind === 'weekly') {
    const first = startOfWeek(start, weekStartsOn)
    const weeks = Math.floor(daysBetween(first, to) / 7) + 1
    return Array.from({ length: weeks }, (_, week) => weekMet(habit, addDays(first, 7 * week), weekStartsOn))
  }
  const weekday = weekdayOf(start)
  return consecutiveDays(from, daysBetween(from, to) + 1)
    .slice(daysBetween(from, start))
    .filter((_, index) => kind === 'daily' || days.includes((weekday + index) % 7))
    .map((day) => isDone(habit, day))
}

interface Streaks {
  current: number
  best: number
}

/** Counts days, or weeks for a weekly habit. Today, or this week, does not break a streak before it is over. */
export const streaksOf = memoizeByHabit((habit, today: string, weekStartsOn: number): Streaks => {
  const due = dueResults(habit, addDays(today, -STREAK_DAYS), today, weekStartsOn)
  if (dayKind(habit, today) !== 'off' && due.at(-1) === false) due.pop()
  let [current, best] = [0, 0]
  for (const done of due) {
    current = done ? current + 1 : 0
    best = Math.max(best, current)
  }
  return { current, best }
})

/** How much was done of what was due. */
export interface Score {
  done: number
  due: number
  fraction: number
}

export const scoreOf = (done: number, due: number): Score => ({
  done,
  due,
  fraction: due === 0 ? 0 : clamp01(done / due),
})

export const completionRate = memoizeByHabit(
  (habit, from: string, to: string, weekStartsOn: number): Score => {
    const due = dueResults(habit, from, to, weekStartsOn)
    return scoreOf(due.filter(Boolean).length, due.length)
  },
)

/** The number of days that `recentRate` covers. */
export const RATE_DAYS = 30
export const recentRate = (habit: Habit, today: string, weekStartsOn: number) =>
  completionRate(habit, addDays(today, 1 - RATE_DAYS), today, weekStartsOn)

// All habits of a day

/** Whether a habit is due on a day. Once the week of a weekly habit has enough done days, the others are not due. */
export function onDayList(habit: Habit, day: string, weekStartsOn = 1): boolean {
  if (habit.archived || day < firstDay(habit)) return false
  const kind = dayKind(habit, day)
  if (kind !== 'optional') return kind === 'required'
  return isDone(habit, day) || !weekMet(habit, day, weekStartsOn)
}

export function dayScore(habits: readonly Habit[], day: string, weekStartsOn = 1): Score {
  const due = habits.filter((habit) => onDayList(habit, day, weekStartsOn))
  return scoreOf(due.filter((habit) => isDone(habit, day)).length, due.length)
}

export function dayMessage({ done, due }: Pick<Score, 'done' | 'due'>): string {
  if (due === 0) return 'Nothing is scheduled for today.'
  if (done === 0) return `${counted(due, 'habit')} to log today.`
  if (done >= due) return 'Everything scheduled for today is logged.'
  return `${due - done} more to go — ${done} of ${due} logged.`
}

/**
 * Counts the days in a row, up to today, on which everything due was done. Days with nothing due are skipped, and so is
 * today while it is incomplete.
 */
export function perfectRun(habits: readonly Habit[], today: string, weekStartsOn = 1): number {
  const active = habits.filter(({ archived }) => !archived)
  const floor = addDays(today, -STREAK_DAYS)
  const first = active.map((habit) => later(firstDay(habit), floor)).sort()[0]
  if (first === undefined) return 0
  let run = 0
  for (let day = today; day >= first; day = addDays(day, -1)) {
    const { done, due } = dayScore(active, day, weekStartsOn)
    if (done < due && day !== today) break
    if (due > 0 && done === due) run += 1
  }
  return run
}

// Search, filters and sorts

export interface HabitFilters {
  state: string | null
  kinds: readonly string[]
  tags: readonly string[]
}

/** Adapts a function to the arguments that a query passes. */
const forQuery =
  <Result>(read: (habit: Habit, today: string, weekStartsOn: number) => Result) =>
  (habit: Habit, today: DayLike, weekStartsOn: number) =>
    read(habit, asDateOnly(today) ?? todayISO(), weekStartsOn)

const streakToday = forQuery((habit, ...now) => streaksOf(habit, ...now).current)
const rateToday = forQuery((habit, ...now) => recentRate(habit, ...now).fraction)

/** Counts all choices of one condition as a single filter on the filter button. */
const countedOnce = <Value>(condition: Condition<Habit, Value>): Condition<Habit, Value> => ({
  ...condition,
  count: (value) => Math.min(condition.count(value), 1),
})

export const HABIT_QUERY = rowQuery<Habit, HabitFilters>({
  texts: (habit) => [habit.title, habit.notes, describeSchedule(habit)],
  valueIds: ({ tags }) => tags,
  filters: {
    state: oneOf('Today', [
      {
        id: 'due',
        label: 'Not logged today',
        passes: forQuery((habit, today, start) => onDayList(habit, today, start) && !isDone(habit, today)),
      },
      { id: 'done', label: 'Logged today', passes: forQuery(isDone) },
      { id: 'off', label: 'Not scheduled today', passes: forQuery((...now) => !onDayList(...now)) },
      { id: 'streak', label: 'On a streak', passes: (...now) => streakToday(...now) > 0 },
    ]),
    kinds: countedOnce(anyOf('Schedule', SCHEDULE_KINDS, (habit) => [scheduleOf(habit).kind])),
    tags: countedOnce(anyOf('Category', vocabulary, ({ tags }) => tags)),
  },
  sorts: {
    title: { label: 'Name', compare: missingLast(({ title }) => title, byName) },
    streak: { label: 'Streak', compare: (a, b, ...now) => streakToday(a, ...now) - streakToday(b, ...now) },
    rate: {
      label: 'Completion rate',
      compare: (a, b, ...now) => rateToday(a, ...now) - rateToday(b, ...now),
    },
    schedule: { label: 'Schedule', compare: (a, b) => byName(describeSchedule(a), describeSchedule(b)) },
    created: { label: 'Created', compare: ascending(({ createdAt }) => createdAt) },
  },
  rank: ({ archived }) => Number(archived),
})
