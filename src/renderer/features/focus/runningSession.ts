import { useSyncExternalStore } from 'react'
import { accountId } from '@/lib/server/session'
import { readJson, readText, removeText, writeJson, writeText } from '@/lib/storage'
import { wakefulInterval } from '@/lib/notices/wakefulInterval'
import { playChime } from './chime'
import { announceFinished, forgetFinished, keepFinished } from './finished'
import { loadSession, newSession, type FocusSession, type SessionStart } from './model'
import {
  creditOf,
  isWorthKeeping,
  phaseAt,
  withBreak,
  withClockSet,
  withPause,
  withRestart,
  withResume,
  withSkip,
} from './phases'

/*
 * The one session that runs, for the whole application. Nothing of it is counted: how far it is follows from the
 * moments that are stored, so that neither sleep nor a closed window changes it.
 */

interface Running {
  /** Where it is filed. */
  pageId: string
  /** Whose it is, as far as that was known. */
  account?: string | undefined
  session: FocusSession
  /** It shows as a small button in place of covering the window. */
  minimized: boolean
  /** The phase whose beginning was announced last. */
  phase: number
}

const KEY = 'nuvra:focus-session'
/** What the focus page that was open last wants to be heard, in all windows and after a reload. */
const CUE_KEY = 'nuvra:focus-cue'
const TICK_MS = 500

interface Cue {
  chime: boolean
  volume: number
}

const listeners = new Set<() => void>()
/** The running session as it was last read from the storage, or written there. */
let text = readText(KEY)
let running = parse(text)
let now = Date.now()
let returnedAt = 0
let stopTimer: (() => void) | undefined
setTimer()

function parse(stored: string | null): Running | null {
  try {
    const record = JSON.parse(stored ?? 'null') as Partial<Running> | null
    const session = record?.session && loadSession(record.session)
    if (!session) return null
    const { pageId = '', account, minimized = false } = record
    // What has passed while nobody was there is not announced.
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

/** Takes over what was done in another window, and to the machine's clock. */
function follow() {
  followWindows()
  const session = running && withClockSet(running.session, now)
  if (running && session && session !== running.session) set({ ...running, session })
}

/** Each window covers itself only when its user says so. */
function followWindows() {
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
  follow()
  if (running) set({ ...running, session: change(running.session) })
}

/** Keeps the session for the server before it stops running here. A minute is the least that counts. */
function finish(next: Running | null = null) {
  if (running) {
    const { pageId, account, session } = running
    const credit = creditOf(session)
    const endedAt = new Date().toISOString()
    if (isWorthKeeping(credit)) {
      keepFinished({ pageId, account, session: { ...session, ...credit, endedAt, pausedAt: null } })
    }
  }
  set(next)
  announceFinished()
}

function tick() {
  follow()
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
  if (key === KEY || key === null) follow()
})

const controls = {
  /** Files the session that runs already. */
  start: (pageId: string, start: SessionStart) => {
    follow()
    finish({ pageId, account: accountId(), session: newSession(start), minimized: false, phase: 0 })
  },
  end: () => {
    follow()
    finish()
  },
  /** Ends what somebody else has left running on this machine; it is filed when they are back. */
  takeOver: (account: string) => {
    follow()
    if (running?.account && running.account !== account) finish()
  },
  pause: () => edit((session) => withPause(session)),
  resume: () => edit((session) => withResume(session)),
  skip: () => {
    edit((session) => withSkip(session))
    // Nobody else looks at a paused session that is over by that.
    if (running && phaseAt(running.session).done) tick()
  },
  restart: () => edit((session) => withRestart(session)),
  takeBreak: () => edit((session) => withBreak(session)),
  rename: (title: string) => edit((session) => ({ ...session, title })),
  setMinimized: (minimized: boolean) => {
    follow()
    if (!running || running.minimized === minimized) return
    if (minimized) returnedAt = Date.now()
    set({ ...running, minimized })
  },
  /** What is heard at the changes of phase from now on. */
  setCue: (cue: Cue) => void writeJson(CUE_KEY, cue),
}

/** The account is gone for good, and what it has left running is filed nowhere. */
export function forgetSessions(account: string): void {
  follow()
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

/** Gives the window back to the workspace, for whoever opens something there. */
export const leaveSession = () => controls.setMinimized(true)

/** A task that moves to another page is another row there: the session about it goes on with that one. */
export const moveSessionTask = (from: string, taskId: string, taskPageId: string) =>
  edit((session) => (session.taskId === from ? { ...session, taskId, taskPageId } : session))

/** Whether the session covers the window. */
export const useSessionShown = () =>
  useSyncExternalStore(subscribe, () => running !== null && !running.minimized)

/** The moment that clocks of the session show, in epoch milliseconds; it moves twice a second while it runs. */
export const useFocusTick = () => useSyncExternalStore(subscribe, () => now)

/** When the session last gave the window back, in epoch milliseconds; 0 before that. */
export const useSessionReturn = () => useSyncExternalStore(subscribe, () => returnedAt)
