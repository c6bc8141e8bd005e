import { addDays, asDateOnly, formatDate, startOfWeek } from '@/lib/dates'
import { shortDuration } from '@/lib/time'
import { clockOf } from '@/lib/wallClock'

export type FocusMode = 'timer' | 'stopwatch'

/** How a session is divided into focus and breaks. Without a mode, it is a timer. */
export interface FocusPlan {
  focusMinutes: number
  /** 0 means no breaks. */
  breakMinutes: number
  cycles: number
  mode?: FocusMode | undefined
}

/** A break taken during a stopwatch session; both values in milliseconds of running time. */
export interface FocusBreak {
  at: number
  ms: number
}

export interface FocusSession {
  id: string
  title: string
  taskId: string | null
  taskPageId: string | null
  plan: FocusPlan
  /** Only the running session needs these three fields. They are not stored with the finished one. */
  breaks: FocusBreak[]
  pausedAt: string | null
  /**
   * Skipped time, which counts as if it had run. Moving `startedAt` back instead could put a session on the day before.
   */
  skippedMs: number
  startedAt: string
  pausedMs: number
  endedAt: string | null
  focusMinutesLogged: number
  breakMinutesLogged: number
  completed: boolean
  createdAt?: string | undefined
  isSample?: boolean | undefined
}

export const isStopwatch = (plan: Pick<FocusPlan, 'mode'>) => plan.mode === 'stopwatch'

// Plans

export type PlanField = 'focusMinutes' | 'breakMinutes' | 'cycles'

export const LIMITS: Readonly<Record<PlanField, { min: number; max: number }>> = {
  focusMinutes: { min: 1, max: 180 },
  breakMinutes: { min: 0, max: 60 },
  cycles: { min: 1, max: 12 },
}

/**
 * Turns a typed or stored value into a whole number within the limits of the field. A missing or invalid one becomes
 * the minimum.
 */
export function clampField(field: PlanField, value: unknown): number {
  const { min, max } = LIMITS[field]
  const number = Math.round(Number(value))
  return Number.isNaN(number) ? min : Math.min(Math.max(number, min), max)
}

export const DEFAULT_PLAN: FocusPlan = { focusMinutes: 25, breakMinutes: 5, cycles: 4, mode: 'timer' }

/** Completes a plan, and limits its numbers to valid ones. */
export function clampPlan(plan: Partial<FocusPlan>, missing: FocusPlan = DEFAULT_PLAN): FocusPlan {
  const field = (name: PlanField) => clampField(name, plan[name] ?? missing[name])
  return {
    focusMinutes: field('focusMinutes'),
    breakMinutes: field('breakMinutes'),
    cycles: field('cycles'),
    mode: isStopwatch(plan) ? 'stopwatch' : 'timer',
  }
}

/** The fields of a task that a plan depends on. */
interface TimedTask {
  effortMinutes: number | null
  actualMinutes: number
}

/** Null without an estimate. */
const remainingMinutes = ({ effortMinutes, actualMinutes }: TimedTask) =>
  effortMinutes ? Math.max(0, effortMinutes - actualMinutes) : null

const FOCUS_LADDER = [60, 50, 45, 30, 25, 20, 15]
const MAX_CYCLES = 6

const breakFor = (focusMinutes: number) => (focusMinutes >= 45 ? 10 : focusMinutes >= 25 ? 5 : 3)

/**
 * Returns the blocks that fit best into the rest of a task's estimate. A plan that is too long is worse than one that
 * is too short.
 */
export function planForTask(task: TimedTask, fallback: FocusPlan): FocusPlan {
  const remaining = remainingMinutes(task)
  if (!remaining) return fallback
  let best = { focusMinutes: 60, cycles: MAX_CYCLES, score: Infinity }
  for (const focusMinutes of FOCUS_LADDER) {
    const blocks = remaining / focusMinutes
    for (const cycles of [Math.floor(blocks), Math.ceil(blocks)]) {
      if (cycles < 1 || cycles > MAX_CYCLES) continue
      const over = cycles * focusMinutes - remaining
      const score = over >= 0 ? 1.5 * over : -over
      if (score < best.score) best = { focusMinutes, cycles, score }
    }
  }
  const { focusMinutes, cycles } = best
  const breakMinutes = cycles > 1 ? breakFor(focusMinutes) : fallback.breakMinutes
  return { focusMinutes, breakMinutes, cycles, mode: 'timer' }
}

// Creating and loading sessions

export interface SessionStart {
  plan: FocusPlan
  title?: string | undefined
  taskId?: string | null | undefined
  taskPageId?: string | null | undefined
}

let createdCount = 0
/**
 * The id is also the idempotency key of the session, so it must be unique in the account, even on several devices: no
 * two sessions start in the same millisecond.
 */
const nextId = () => `session-${Date.now().toString(36)}-${(++createdCount).toString(36)}`

export function newSession(start: SessionStart, at = Date.now()): FocusSession {
  const { plan, title = '', taskId = null, taskPageId = null } = start
  return {
    id: nextId(),
    title,
    taskId,
    taskPageId,
    plan: clampPlan(plan),
    breaks: [],
    skippedMs: 0,
    startedAt: new Date(at).toISOString(),
    pausedMs: 0,
    pausedAt: null,
    endedAt: null,
    focusMinutesLogged: 0,
    breakMinutesLogged: 0,
    completed: false,
  }
}

const numberOf = (value: unknown) => Number(value) || 0
const isTimestamp = (value: unknown) => typeof value === 'string' && !Number.isNaN(Date.parse(value))

function breaksOf(stored: unknown): FocusBreak[] {
  if (!Array.isArray(stored)) return []
  return (stored as (Partial<FocusBreak> | null)[])
    .map((entry) => ({ at: numberOf(entry?.at), ms: numberOf(entry?.ms) }))
    .filter(({ ms }) => ms > 0)
    .sort((a, b) => a.at - b.at)
}

/** Restores a running session from local storage. Returns null if its times are invalid. */
export function loadSession(stored: Partial<FocusSession>): FocusSession | null {
  const { id, startedAt, pausedAt } = stored
  if (!id || !isTimestamp(startedAt) || (pausedAt && !isTimestamp(pausedAt))) return null
  const plan = clampPlan(stored.plan ?? {}, { ...DEFAULT_PLAN, cycles: 1 })
  return {
    ...newSession({ plan }),
    ...stored,
    plan,
    breaks: breaksOf(stored.breaks),
    pausedMs: numberOf(stored.pausedMs),
    skippedMs: numberOf(stored.skippedMs),
  }
}

// Days and weeks

const sessionDay = ({ startedAt }: Pick<FocusSession, 'startedAt'>) => asDateOnly(startedAt)

/** Leaves out the example sessions once the user has their own, since those would count as worked time. */
export function workedSessions(sessions: readonly FocusSession[]): readonly FocusSession[] {
  const own = sessions.filter(({ isSample }) => !isSample)
  return own.length > 0 ? own : sessions
}

/** Sorted by their start. */
export function sessionsOn(sessions: readonly FocusSession[], day: string): FocusSession[] {
  return workedSessions(sessions)
    .filter((session) => sessionDay(session) === day)
    .sort((a, b) => (a.startedAt < b.startedAt ? -1 : Number(a.startedAt > b.startedAt)))
}

export const totalFocus = (sessions: readonly FocusSession[]) =>
  sessions.reduce((sum, { focusMinutesLogged }) => sum + focusMinutesLogged, 0)

export const totalBreak = (sessions: readonly FocusSession[]) =>
  sessions.reduce((sum, { breakMinutesLogged }) => sum + breakMinutesLogged, 0)

export interface WeekDay {
  day: string
  /** "Mon" */
  label: string
  /** Focus only, without breaks. */
  minutes: number
  today: boolean
  future: boolean
}

/** The seven days of the current week. */
export function weekBuckets(
  sessions: readonly FocusSession[],
  today: string,
  weekStartsOn: number,
): WeekDay[] {
  const first = startOfWeek(today, weekStartsOn)
  return Array.from({ length: 7 }, (_, index) => {
    const day = addDays(first, index)
    return {
      day,
      label: formatDate(day, 'EEE'),
      minutes: totalFocus(sessionsOn(sessions, day)),
      today: day === today,
      future: day > today,
    }
  })
}

// Formatting

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** "24:59", or "1:00:00" from one hour on. Seconds are rounded up. */
export function formatClock(ms: number): string {
  const seconds = Math.max(0, Math.ceil(ms / 1000))
  const hours = Math.floor(seconds / 3600)
  const rest = `${twoDigits(Math.floor(seconds / 60) % 60)}:${twoDigits(seconds % 60)}`
  return hours > 0 ? `${hours}:${rest}` : rest
}

/** "45m", "2h", "1h 30m" */
export const formatMinutes = (minutes: number | null | undefined) =>
  shortDuration(Math.round(minutes ?? 0)) || '0m'

/** "09:05", or an empty text for an invalid timestamp. */
export function formatStart(stamp: string): string {
  return isTimestamp(stamp) ? clockOf(new Date(stamp)) : ''
}

export function describeSession({ title, plan }: Pick<FocusSession, 'title' | 'plan'>): string {
  if (title.trim()) return title.trim()
  if (isStopwatch(plan)) return 'Open-ended block'
  return `${plan.cycles > 1 ? `${plan.cycles} × ` : ''}${plan.focusMinutes}m block`
}
