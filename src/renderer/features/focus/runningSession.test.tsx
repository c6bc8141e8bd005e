/*
 * Tests the running session through its hooks, with a fake clock and a recorder for the notes. The
 * tests begin a session, move the time and look at what was credited, played, stored or rendered.
 * Time moves in two ways: either the timers run along, or only the clock jumps. Another window is
 * imitated by changing the stored session directly, with or without the event that would announce
 * it.
 */
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { recordNotes } from '../../../../test/renderer/audio'
import { nora } from '../../../../test/renderer/render'
import { fillStorage } from '../../../../test/renderer/storage'
import { removeFinished, finishedSessions } from './finishedSessions'
import { phaseAt } from './phases'
import { useFocusSession, useFocusTick } from './runningSession'

const KEY = 'nuvra:focus-session'
const MINUTE = 60_000
const plan = { focusMinutes: 25, breakMinutes: 5, cycles: 4 }
let notes: readonly number[]

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-13T09:00:00') })
  notes = recordNotes()
})
afterEach(() => {
  vi.useRealTimers()
})

const wait = (minutes: number) => {
  act(() => void vi.advanceTimersByTime(minutes * MINUTE))
}
/** Lets time pass without running any timers, as while the device sleeps or the window is closed. */
const sleep = (minutes: number) => {
  // A wait of 0.02 minutes after this gives the timers 1.2 seconds to notice the jump. Negative
  // minutes set the clock back.
  vi.setSystemTime(Date.now() + minutes * MINUTE)
}
/** Changes the stored session as another window would. */
const changeInOtherWindow = (text: string | null) =>
  act(() => {
    if (text === null) localStorage.removeItem(KEY)
    else localStorage.setItem(KEY, text)
    // Browsers send this event only to the other windows and not to the one that wrote, so it has
    // to be dispatched by hand.
    dispatchEvent(new StorageEvent('storage', { key: KEY }))
  })

function begin(fields: object = {}) {
  // Both hooks share one component, so that the result has the session, its controls and the time
  // of the last tick from the same render.
  const { result } = renderHook(() => ({ ...useFocusSession(), now: useFocusTick() }))
  act(() => result.current.start('p1', { plan, ...fields }))
  return result
}
const credited = () =>
  finishedSessions().map(({ session }) => [
    session.focusMinutesLogged,
    session.breakMinutesLogged,
    session.completed,
  ])

test('plays two notes at each change of the phase, upwards before a break', () => {
  begin()
  wait(24.9)
  expect(notes).toEqual([])
  // Crosses the end of the first block, from 24.9 to 25.1 minutes.
  wait(0.2)
  expect(notes).toEqual([587.33, 880])
  wait(5)
  expect(notes.slice(2)).toEqual([880, 587.33])
})

test('a chime that was turned off in one window is silent in all', () => {
  begin()
  // Written after the start and without an event, so the test passes only if the setting is read
  // again while the session runs.
  localStorage.setItem('nuvra:focus-cue', '{"chime":false,"volume":0.6}')
  wait(25.1)
  expect(notes).toEqual([])
})

test('a plan that ends while the device sleeps counts completely, but no time after its end', () => {
  const result = begin({ taskId: 't1', taskPageId: 'p2' })
  sleep(500)
  wait(0.02)
  expect(result.current.session).toBeNull()
  // The plan has 4 blocks of 25 and 3 breaks of 5 minutes, so 115 of the 500 minutes count.
  expect(credited()).toEqual([[100, 15, true]])
  // All seven phases ended during the sleep, but only one chime plays.
  expect(notes).toEqual([880, 587.33])
  expect(localStorage.getItem(KEY)).toBeNull()
})

test('skipping the last phase records a session even during a pause', () => {
  const result = begin({ plan: { ...plan, cycles: 1 } })
  wait(10)
  act(() => result.current.pause())
  sleep(500)
  // Adds the 15 minutes left of the only block to the 10 that have run, which completes the plan
  // although the session is still paused.
  act(() => result.current.skip())
  expect(result.current.session).toBeNull()
  expect(credited()).toEqual([[25, 0, true]])
})

test('a new session records the running one, unless that has run for less than a minute', () => {
  const result = begin()
  wait(12)
  act(() => result.current.start('p1', { plan }))
  expect(credited()).toEqual([[12, 0, false]])
  wait(0.9)
  act(() => result.current.end())
  // The second session ran for 54 seconds, which is no whole minute, so the only record is still
  // that of the first.
  expect(credited()).toHaveLength(1)
})

test('setting the clock back does not reduce the logged time', () => {
  const result = begin()
  wait(10)
  // The clock goes back by an hour twice, once while the session runs and once during a pause,
  // where the start of the pause has to move along too. What really ran is 10 + 5 + 5.1 minutes,
  // credited as 20.
  sleep(-60)
  wait(5)
  act(() => result.current.pause())
  sleep(-60)
  act(() => result.current.resume())
  wait(5.1)
  act(() => result.current.end())
  expect(credited()).toEqual([[20, 0, false]])
})

test('signing in with another account ends a running session, which stays with its own account', () => {
  const result = begin()
  wait(12)
  // This account owns the session, so nothing may change. The other id below ends it, and its 12
  // minutes are recorded for the owner.
  act(() => result.current.endForeignSession(nora.id))
  expect(result.current.running).toBe(true)
  act(() => result.current.endForeignSession('u2'))
  expect(result.current.session).toBeNull()
  expect(finishedSessions()).toMatchObject([{ account: nora.id, session: { focusMinutesLogged: 12 } }])
})

test('skipping a phase updates the clocks of the session at once', () => {
  const result = begin()
  wait(10)
  act(() => result.current.skip())
  const { session, now } = result.current
  // With the time of an older tick, the elapsed time would fall just short of 25 minutes and the
  // phase would still be focus.
  expect(session && phaseAt(session, now)).toMatchObject({ kind: 'break', intoMs: 0 })
})

test('the clock renders only the components that show it', () => {
  begin()
  // Uses the session without the tick, so a minute of running clock must not render it a second
  // time.
  const onRender = vi.fn(useFocusSession)
  renderHook(onRender)
  wait(1)
  expect(onRender).toHaveBeenCalledTimes(1)
})

test('all windows share one session, but each has its own minimized state', () => {
  const result = begin()
  // Copied before the window is minimized, so the texts written back below cannot carry that
  // state. It has to survive in this window even while there is no session.
  const first = localStorage.getItem(KEY) ?? ''
  act(() => result.current.setMinimized(true))
  changeInOtherWindow(first.replace('"title":""', '"title":"Essay"'))
  expect(result.current).toMatchObject({ minimized: true, session: { title: 'Essay' } })

  changeInOtherWindow(null)
  expect(result.current.session).toBeNull()
  changeInOtherWindow(first)
  expect(result.current).toMatchObject({ minimized: true, running: true })
})

test('a session that ended in another window is neither recorded again nor restored', () => {
  const result = begin()
  // A window that was frozen runs its own timers before it gets the storage event.
  localStorage.removeItem(KEY)
  // No event has arrived, so the timers find a plan that is over and a storage without its
  // session. Recording it here would count its minutes a second time.
  sleep(500)
  wait(0.02)
  expect(result.current.session).toBeNull()
  expect(credited()).toEqual([])
  expect(localStorage.getItem(KEY)).toBeNull()
})

test('a session runs even if local storage is full', () => {
  // Filled before the start, so that the session has to go on without being stored.
  fillStorage()
  const result = begin()
  wait(10)
  expect(result.current.running).toBe(true)
  act(() => result.current.end())
  expect(credited()).toEqual([[10, 0, false]])
  for (const { session } of finishedSessions()) removeFinished(session.id)
})
