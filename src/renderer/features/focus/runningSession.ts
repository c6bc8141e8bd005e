import { useSyncExternalStore } from 'react'
import { accountId } from '@/lib/server/session'
import { readJson, readText, removeText, writeJson, writeText } from '@/lib/storage'
import { wakefulInterval } from '@/lib/notices/wakefulInterval'
import { playChime } from './chime'
import { requestSending, forgetFinished, storeFinished } from './finishedSessions'
import { loadSession, newSession, type FocusSession, type SessionStart } from './model'
import {
  creditOf,
  isWorthRecording,
  phaseAt,
  withBreak,
  withClockCorrection,
  withPause,
  withRestart,
  withResume,
  withSkip,
} from './phases'

/*
 * The running session, which all windows share. Its progress is not counted but computed from stored timestamps, so
 * that it stays correct while the device sleeps or the window is closed.
 */

interface Running {
  /** The focus page that the session belongs to. */
  pageId: string
  /** The account that started the session, if it was known. */
  account?: string | undefined
  session: FocusSession
  /** Whether the session is a small button instead of covering the window. */
  minimized: boolean
  /** The index of the last phase whose start was announced. */
  phase: number
}

const KEY = 'nuvra:focus-session'
/** The chime settings of the focus page that was opened last. They apply in all windows, and after a reload. */
const CUE_KEY = 'nuvra:focus-cue'
const TICK_MS = 500

interface Cue {
  chime: boolean
  volume: number
}

const listeners = new Set<() => void>()
/** The running session in local storage, as this window has last read or written it. */
let text = readText(KEY)
let running = parse(text)
let now = Date.now()
let minimizedAt = 0
let stopTimer: (() => void) | undefined
setTimer()

function parse(stored: string | null): Running | null {
  try {
    const record = JSON.parse(stored ?? 'null') as Partial<Running> | null
    const session = record?.session && loadSession(record.session)
    if (!session) return null
    const { pageId = '', account, minimized = false } = record
    // Phases that began while no window was open are not announced.
    return { pageId, account, session, minimized, phase: phaseAt(session).index }
  } catch {
    return null
  }
}

function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function show() {
  now = Date.now()
  for (const listener of [...listeners]) listener()
}

function setTimer() {
  const runs = running !== null && !running.session.pausedAt
  if (runs === Boolean(stopTimer)) return
  stopTimer?.()
  stopTimer = runs ? wakefulInterval(tick, TICK_MS) : undefined
}

/** Applies the changes of other windows, and corrects the session if the clock of the device was set back. */
function sync() {
  syncWindows()
  const session = running && withClockCorrection(running.session, now)
  if (running && session && session !== running.session) set({ ...running, session })
}

/**
 * Each window decides for itself whether the session covers it. A session that was started in another window is
 * minimized at first.
 */
function syncWindows() {
  const stored = readText(KEY)
  if (stored === text) return
  text = stored
  const next = parse(stored)
  running = next && {
    ...next,
    minimized: running?.session.id === next.session.id ? running.minimized : true,
  }
  setTimer()
  show()
}

function set(next: Running | null) {
  running = next
  if (next) writeText(KEY, JSON.stringify(next))
  else removeText(KEY)
  text = readText(KEY)
  setTimer()
  show()
}

function edit(change: (session: FocusSession) => FocusSession) {
  sync()
  if (running) set({ ...running, session: change(running.session) })
}

/** Ends the running session. If it has at least one whole minute, it is stored and then sent to the server. */
function finish(next: Running | null = null) {
  if (running) {
    const { pageId, account, session } = running
    const credit = creditOf(session)
    const endedAt = new Date().toISOString()
    if (isWorthRecording(credit)) {
      storeFinished({ pageId, account, session: { ...session, ...credit, endedAt, pausedAt: null } })
    }
  }
  set(next)
  requestSending()
}

function tick() {
  sync()
  if (!running) return
  const { done, index, kind } = phaseAt(running.session)
  if (done) finish()
  else if (index !== running.phase) set({ ...running, phase: index })
  else {
    show()
    return
  }
  const { chime = true, volume = 0.6 } = (readJson(CUE_KEY) ?? {}) as Partial<Cue>
  if (chime) playChime(kind === 'break' ? 'up' : 'down', volume)
}

addEventListener('storage', ({ key }) => {
  if (key === KEY || key === null) sync()
})

const controls = {
  /** Also ends and records a session that is already running. */
  start: (pageId: string, start: SessionStart) => {
    sync()
    finish({ pageId, account: accountId(), session: newSession(start), minimized: false, phase: 0 })
  },
  end: () => {
    sync()
    finish()
  },
  /**
   * Ends a session that another account has left running on this device. It is sent when that account signs in again.
   */
  endForeignSession: (account: string) => {
    sync()
    if (running?.account && running.account !== account) finish()
  },
  pause: () => edit((session) => withPause(session)),
  resume: () => edit((session) => withResume(session)),
  skip: () => {
    edit((session) => withSkip(session))
    // The timer does not run during a pause, so it would not notice that the session is over.
    if (running && phaseAt(running.session).done) tick()
  },
  restart: () => edit((session) => withRestart(session)),
  takeBreak: () => edit((session) => withBreak(session)),
  rename: (title: string) => edit((session) => ({ ...session, title })),
  setMinimized: (minimized: boolean) => {
    sync()
    if (!running || running.minimized === minimized) return
    if (minimized) minimizedAt = Date.now()
    set({ ...running, minimized })
  },
  /** Sets the sound for the next changes of the phase. */
  setCue: (cue: Cue) => void writeJson(CUE_KEY, cue),
}

/** Called when an account has been deleted. Its sessions are dropped, and not recorded. */
export function forgetSessions(account: string): void {
  sync()
  if (running?.account === account) set(null)
  forgetFinished(account)
}

const read = () => running

export function useFocusSession() {
  const current = useSyncExternalStore(subscribe, read)
  return {
    ...controls,
    session: current?.session ?? null,
    pageId: current?.pageId ?? null,
    minimized: current?.minimized ?? false,
    running: current !== null && !current.session.pausedAt,
  }
}

/** Minimizes the session, so that the user can see what is opened in the workspace. */
export const minimizeSession = () => controls.setMinimized(true)

/** Updates the running session when its task has moved to another page, where it has another id. */
export const moveSessionTask = (from: string, taskId: string, taskPageId: string) =>
  edit((session) => (session.taskId === from ? { ...session, taskId, taskPageId } : session))

/** Whether the session covers the window. */
export const useSessionShown = () =>
  useSyncExternalStore(subscribe, () => running !== null && !running.minimized)

/**
 * The time that the clocks of the session show, in epoch milliseconds. It changes twice a second while the session
 * runs.
 */
export const useFocusTick = () => useSyncExternalStore(subscribe, () => now)

/** When the session was last minimized, in epoch milliseconds; 0 if it never was. */
export const useSessionReturn = () => useSyncExternalStore(subscribe, () => minimizedAt)
