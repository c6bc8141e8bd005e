import { isStopwatch, type FocusBreak, type FocusPlan, type FocusSession } from './model'

/** The phases of a session, and what its controls change. */

const MINUTE = 60_000

type PhaseKind = 'focus' | 'break'

interface FocusPhase {
  kind: PhaseKind
  /** Infinity for the last phase of a stopwatch. */
  ms: number
  /** The cycle of a timer or the stretch of a stopwatch, from 1. */
  cycle: number
}

/** The label and the colour of each kind. */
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

/** In milliseconds; Infinity for a stopwatch. */
const planLength = (plan: FocusPlan) => phasesOf(plan).reduce((sum, { ms }) => sum + ms, 0)

export const planMinutes = (plan: FocusPlan) => planLength(plan) / MINUTE

/** How long a session has run, without pauses but with skipped time. */
export function elapsedMs(session: FocusSession | null | undefined, at = Date.now()): number {
  if (!session) return 0
  const end = session.endedAt ? Date.parse(session.endedAt) : at
  const pause = session.pausedAt ? end - Date.parse(session.pausedAt) : 0
  return Math.max(0, end - Date.parse(session.startedAt) - session.pausedMs - pause + session.skippedMs)
}

/** The state of a session at one moment. All values are computed from the same time, so they always agree. */
interface PhaseInfo {
  done: boolean
  kind: PhaseKind
  label: string
  ink: string
  cycle: number
  cycles: number
  /** The index among all phases. */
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

// Controls. Each function returns the given session if there is nothing to change.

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

/** Corrects a session after the clock of the device was set back, so that it continues as it was at `seen`. */
export function withClockCorrection(session: FocusSession, seen: number, at = Date.now()): FocusSession {
  const { startedAt, pausedAt } = session
  const back = Math.max(seen, Date.parse(startedAt), pausedAt ? Date.parse(pausedAt) : 0) - at
  if (back <= 0) return session
  const moved = (stamp: string) => new Date(Date.parse(stamp) - back).toISOString()
  return { ...session, startedAt: moved(startedAt), pausedAt: pausedAt && moved(pausedAt) }
}

/** Returns the whole minutes to log. Pauses and time after the end of the plan do not count. */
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

export const isWorthRecording = (credit: Pick<FocusSession, 'focusMinutesLogged' | 'breakMinutesLogged'>) =>
  credit.focusMinutesLogged > 0 || credit.breakMinutesLogged > 0
