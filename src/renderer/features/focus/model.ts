import { addDays, asDateOnly, formatDate, startOfWeek } from '@/lib/dates'
import { shortDuration } from '@/lib/time'
import { clockOf } from '@/lib/wallClock'

export type FocusMode = 'timer' | 'stopwatch'

/** The shape of a session; a plan without a mode is a timer. */
export interface FocusPlan {
  focusMinutes: number
  /** 0 means no breaks. */
  breakMinutes: number
  cycles: number
  mode?: FocusMode | undefined
}

/** A break taken during a stopwatch session; both values in milliseconds of running time. */
interface FocusBreak {
  at: number
  ms: number
}

export interface FocusSession {
  id: string
  title: string
  taskId: string | null
  /** The page that holds the task. */
  taskPageId: string | null
  plan: FocusPlan
  /** Only the running session has these three; they are not stored with the finished one. */
  breaks: FocusBreak[]
  pausedAt: string | null
  /** Counts as if it had run. Moving the start instead could take a session into the day before. */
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

const MINUTE = 60_000

export const isStopwatch = (plan: Pick<FocusPlan, 'mode'>) => plan.mode === 'stopwatch'

// Plans

export type PlanField = 'focusMinutes' | 'breakMinutes' | 'cycles'

export const LIMITS: Readonly<Record<PlanField, { min: number; max: number }>> = {
  focusMinutes: { min: 1, max: 180 },
  breakMinutes: { min: 0, max: 60 },
  cycles: { min: 1, max: 12 },
}

/** Whatever was typed or stored, as a whole number within the field's limits; nothing is the least. */
export function clampField(field: PlanField, value: unknown): number {
  const { min, max } = LIMITS[field]
  const number = Math.round(Number(value))
  return Number.isNaN(number) ? min : Math.min(Math.max(number, min), max)
}

export const FIRST_PLAN: FocusPlan = { focusMinutes: 25, breakMinutes: 5, cycles: 4, mode: 'timer' }

/** Any plan as one that can be summed up and started; `missing` has the numbers that it lacks. */
export function clampPlan(plan: Partial<FocusPlan>, missing: FocusPlan = FIRST_PLAN): FocusPlan {
  const field = (name: PlanField) => clampField(name, plan[name] ?? missing[name])
  return {
    focusMinutes: field('focusMinutes'),
    breakMinutes: field('breakMinutes'),
    cycles: field('cycles'),
    mode: isStopwatch(plan) ? 'stopwatch' : 'timer',
  }
}

/** What a task says about the time it takes. */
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

/** The blocks that come nearest to what is left of a task's estimate; too little counts less than too much. */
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

// Phases

type PhaseKind = 'focus' | 'break'

interface FocusPhase {
  kind: PhaseKind
  /** Without end in the last phase of a stopwatch. */
  ms: number
  /** The cycle of a timer or the stretch of a stopwatch, from 1. */
  cycle: number
}

/** How each kind is called and drawn. */
const PHASES: Readonly<Record<PhaseKind, { label: string; ink: string }>> = {
  focus: { label: 'Focus', ink: 'var(--primary)' },
  break: { label: 'Break', ink: 'var(--icon-amber)' },
}

export function phasesOf(plan: FocusPlan, breaks: readonly FocusBreak[] = []): FocusPhase[] {
  const phases: FocusPhase[] = []
  if (isStopwatch(plan)) {
    let reached = 0
    for (const [index, { at, ms }] of breaks.entries()) {
      const cycle = index + 1
      phases.push({ kind: 'focus', ms: Math.max(0, at - reached), cycle }, { kind: 'break', ms, cycle })
      reached = at + ms
    }
    return [...phases, { kind: 'focus', ms: Infinity, cycle: breaks.length + 1 }]
  }
  for (let cycle = 1; cycle <= plan.cycles; cycle++) {
    phases.push({ kind: 'focus', ms: plan.focusMinutes * MINUTE, cycle })
    if (cycle < plan.cycles && plan.breakMinutes > 0) {
      phases.push({ kind: 'break', ms: plan.breakMinutes * MINUTE, cycle })
    }
  }
  return phases
}

/** In milliseconds; a stopwatch has no end. */
const planLength = (plan: FocusPlan) => phasesOf(plan).reduce((sum, { ms }) => sum + ms, 0)

export const planMinutes = (plan: FocusPlan) => planLength(plan) / MINUTE

/** How long a session has run, without its pauses. */
export function elapsedMs(session: FocusSession | null | undefined, at = Date.now()): number {
  if (!session) return 0
  const end = session.endedAt ? Date.parse(session.endedAt) : at
  const pause = session.pausedAt ? end - Date.parse(session.pausedAt) : 0
  return Math.max(0, end - Date.parse(session.startedAt) - session.pausedMs - pause + session.skippedMs)
}

/** Where a session stands. What is left and how far it is come from one reading, so they never disagree. */
interface PhaseInfo {
  done: boolean
  kind: PhaseKind
  label: string
  ink: string
  cycle: number
  cycles: number
  /** Its place among all phases. */
  index: number
  remainingMs: number
  intoMs: number
  /** From 0 to 1; 0 in a phase without end. */
  fraction: number
}

export function phaseAt(session: FocusSession, at = Date.now()): PhaseInfo {
  const phases = phasesOf(session.plan, session.breaks)
  const { cycles } = session.plan
  let intoMs = elapsedMs(session, at)
  for (const [index, { kind, ms, cycle }] of phases.entries()) {
    if (intoMs < ms) {
      const place = { index, remainingMs: ms - intoMs, intoMs, fraction: intoMs / ms }
      return { done: false, kind, ...PHASES[kind], cycle, cycles, ...place }
    }
    intoMs -= ms
  }
  const over = { index: phases.length, remainingMs: 0, intoMs: 0, fraction: 1 }
  return { done: true, kind: 'focus', ...PHASES.focus, label: 'Done', cycle: cycles, cycles, ...over }
}

// What the controls do to a session; it comes back as it was where that is nothing

export function withSkip(session: FocusSession, at = Date.now()): FocusSession {
  const { done, remainingMs } = phaseAt(session, at)
  return done || remainingMs === Infinity
    ? session
    : { ...session, skippedMs: session.skippedMs + remainingMs }
}

export function withRestart(session: FocusSession, at = Date.now()): FocusSession {
  const { done, intoMs } = phaseAt(session, at)
  if (done) return session
  return { ...session, startedAt: new Date(Date.parse(session.startedAt) + intoMs).toISOString() }
}

export function withBreak(session: FocusSession, at = Date.now()): FocusSession {
  const { plan, breaks } = session
  if (!isStopwatch(plan) || plan.breakMinutes <= 0 || phaseAt(session, at).kind === 'break') return session
  return { ...session, breaks: [...breaks, { at: elapsedMs(session, at), ms: plan.breakMinutes * MINUTE }] }
}

export const withPause = (session: FocusSession, at = Date.now()): FocusSession =>
  session.pausedAt ? session : { ...session, pausedAt: new Date(at).toISOString() }

export function withResume(session: FocusSession, at = Date.now()): FocusSession {
  if (!session.pausedAt) return session
  const pause = Math.max(0, at - Date.parse(session.pausedAt))
  return { ...session, pausedMs: session.pausedMs + pause, pausedAt: null }
}

/** The session as it stood at `seen`, though the machine's clock has been set back since. */
export function withClockSet(session: FocusSession, seen: number, at = Date.now()): FocusSession {
  const { startedAt, pausedAt } = session
  const back = Math.max(seen, Date.parse(startedAt), pausedAt ? Date.parse(pausedAt) : 0) - at
  if (back <= 0) return session
  const moved = (stamp: string) => new Date(Date.parse(stamp) - back).toISOString()
  return { ...session, startedAt: moved(startedAt), pausedAt: pausedAt && moved(pausedAt) }
}

/** The whole minutes that count: no pauses, nothing past the end of the plan. */
export function creditOf(session: FocusSession, at = Date.now()) {
  const elapsed = elapsedMs(session, at)
  const sums = { focus: 0, break: 0 }
  let offset = 0
  for (const { kind, ms } of phasesOf(session.plan, session.breaks)) {
    if (elapsed <= offset) break
    sums[kind] += Math.min(ms, elapsed - offset)
    offset += ms
  }
  return {
    focusMinutesLogged: Math.floor(sums.focus / MINUTE),
    breakMinutesLogged: Math.floor(sums.break / MINUTE),
    completed: isStopwatch(session.plan) || elapsed >= planLength(session.plan),
  }
}

export const isWorthKeeping = (credit: Pick<FocusSession, 'focusMinutesLogged' | 'breakMinutesLogged'>) =>
  credit.focusMinutesLogged > 0 || credit.breakMinutesLogged > 0

// Making and reading sessions

export interface SessionStart {
  plan: FocusPlan
  title?: string | undefined
  taskId?: string | null | undefined
  taskPageId?: string | null | undefined
}

let made = 0
/** Of all sessions of an account no two begin in the same millisecond, so that the id also tells them apart there. */
const nextId = () => `session-${Date.now().toString(36)}-${(++made).toString(36)}`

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
const isMoment = (value: unknown) => typeof value === 'string' && !Number.isNaN(Date.parse(value))

function breaksOf(stored: unknown): FocusBreak[] {
  if (!Array.isArray(stored)) return []
  return (stored as (Partial<FocusBreak> | null)[])
    .map((entry) => ({ at: numberOf(entry?.at), ms: numberOf(entry?.ms) }))
    .filter(({ ms }) => ms > 0)
    .sort((a, b) => a.at - b.at)
}

/** A running session as it was stored; null when nobody can tell any more how long it has run. */
export function loadSession(stored: Partial<FocusSession>): FocusSession | null {
  const { id, startedAt, pausedAt } = stored
  if (!id || !isMoment(startedAt) || (pausedAt && !isMoment(pausedAt))) return null
  const plan = clampPlan(stored.plan ?? {}, { ...FIRST_PLAN, cycles: 1 })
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

/** Examples make room for the first hours of the user's own, or they would count as worked. */
export function workedSessions(sessions: readonly FocusSession[]): readonly FocusSession[] {
  const own = sessions.filter(({ isSample }) => !isSample)
  return own.length > 0 ? own : sessions
}

/** In their order. */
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
  /** Of focus. */
  minutes: number
  today: boolean
  future: boolean
}

/** The seven days of the week that holds today. */
export function weekBuckets(
  sessions: readonly FocusSession[],
  today: string,
  weekStartsOn: number,
): WeekDay[] {
  const first = startOfWeek(today, weekStartsOn)
  return Array.from({ length: 7 }, (_, place) => {
    const day = addDays(first, place)
    return {
      day,
      label: formatDate(day, 'EEE'),
      minutes: totalFocus(sessionsOn(sessions, day)),
      today: day === today,
      future: day > today,
    }
  })
}

// Texts

const two = (value: number) => String(value).padStart(2, '0')

/** "24:59", or "1:00:00" from one hour on. A second that has begun counts whole. */
export function formatClock(ms: number): string {
  const seconds = Math.max(0, Math.ceil(ms / 1000))
  const hours = Math.floor(seconds / 3600)
  const rest = `${two(Math.floor(seconds / 60) % 60)}:${two(seconds % 60)}`
  return hours > 0 ? `${hours}:${rest}` : rest
}

/** "45m", "2h", "1h 30m" */
export const formatMinutes = (minutes: number | null | undefined) =>
  shortDuration(Math.round(minutes ?? 0)) || '0m'

/** "09:05"; nothing for what is no moment. */
export function formatStart(stamp: string): string {
  return isMoment(stamp) ? clockOf(new Date(stamp)) : ''
}

export function describeSession({ title, plan }: Pick<FocusSession, 'title' | 'plan'>): string {
  if (title.trim()) return title.trim()
  if (isStopwatch(plan)) return 'Open-ended block'
  return `${plan.cycles > 1 ? `${plan.cycles} × ` : ''}${plan.focusMinutes}m block`
}
