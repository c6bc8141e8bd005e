/*
 * Tests how a session is divided into phases and credited, without any running timers. Each call
 * gets its own moment, in minutes after a fixed start. The controls return a session instead of
 * changing the given one, so the tests can chain them and still use an earlier state.
 */
import { expect, it, test } from 'vitest'
import { newSession, type FocusPlan } from './model'
import {
  creditOf,
  elapsedMs,
  phaseAt,
  phasesOf,
  planMinutes,
  withBreak,
  withPause,
  withRestart,
  withResume,
  withSkip,
} from './phases'

const START = Date.parse('2026-03-13T09:00:00.000Z')
const at = (minutes: number) => START + minutes * 60_000
const timer: FocusPlan = { focusMinutes: 25, breakMinutes: 5, cycles: 4, mode: 'timer' }
const stopwatch: FocusPlan = { ...timer, mode: 'stopwatch' }
const begin = (plan: FocusPlan) => newSession({ plan }, START)

it.each([
  [timer, 115],
  [{ ...timer, breakMinutes: 0, cycles: 3 }, 75],
  [{ ...timer, cycles: 1 }, 25],
])('a plan has no break after its last block: %j', (plan, minutes) => {
  expect(planMinutes(plan)).toBe(minutes)
})

test('breaks divide a stopwatch session into phases', () => {
  let session = withBreak(begin(stopwatch), at(10))
  // A break is already running at minute 12, so the very same object has to come back; toBe
  // compares identity.
  expect(withBreak(session, at(12))).toBe(session)
  // The first break ended at minute 15, which makes the second stretch of focus 15 minutes long.
  session = withBreak(session, at(30))
  expect(
    phasesOf(session.plan, session.breaks).map(({ kind, ms, cycle }) => [kind, ms / 60_000, cycle]),
  ).toEqual([
    ['focus', 10, 1],
    ['break', 5, 1],
    ['focus', 15, 2],
    ['break', 5, 2],
    ['focus', Infinity, 3],
  ])
  // The second break ended at 35, so this is one minute into a phase without end, where any share
  // of Infinity is 0. The focus time is 10 + 15 + 1 = 26 minutes, and a stopwatch counts as
  // completed whenever it is stopped.
  expect(phaseAt(session, at(36))).toMatchObject({ kind: 'focus', cycle: 3, intoMs: 60_000, fraction: 0 })
  expect(creditOf(session, at(36))).toEqual({
    focusMinutesLogged: 26,
    breakMinutesLogged: 10,
    completed: true,
  })
})

test('a break that is taken during a pause begins when the session continues', () => {
  const paused = withPause(begin(stopwatch), at(10))
  // The break is stored at 10 elapsed minutes, which stand still during the pause. Resuming takes
  // off 30 minutes of pause, so at 41 the session has run for 11 minutes, one of them in the
  // break.
  const session = withResume(withBreak(paused, at(20)), at(40))
  expect(phaseAt(session, at(41))).toMatchObject({ kind: 'break', remainingMs: 4 * 60_000 })
})

test('a pause does not count, however long it is', () => {
  const paused = withPause(begin(timer), at(10))
  expect(elapsedMs(paused, at(500))).toBe(10 * 60_000)
  // The pause lasted 490 minutes, and 501 - 490 leaves 11.
  expect(phaseAt(withResume(paused, at(500)), at(501))).toMatchObject({ index: 0, intoMs: 11 * 60_000 })
})

test('the skipped rest of a phase counts, but not the time before a restart', () => {
  const skipped = withSkip(begin(timer), at(10))
  expect(phaseAt(skipped, at(10))).toMatchObject({ kind: 'break', intoMs: 0 })
  expect(creditOf(skipped, at(10)).focusMinutesLogged).toBe(25)
  // Otherwise a session from just after midnight would be recorded on the day before.
  expect(skipped.startedAt).toBe(new Date(START).toISOString())
  // Moves the start forward by the 2 minutes already spent in the break. The 15 skipped minutes
  // stay, so the elapsed time is back at 25, where the break begins.
  expect(phaseAt(withRestart(skipped, at(12)), at(12))).toMatchObject({ kind: 'break', intoMs: 0 })
  const again = withRestart(begin(timer), at(10))
  expect(phaseAt(again, at(10))).toMatchObject({ index: 0, intoMs: 0 })
  expect(creditOf(again, at(15)).focusMinutesLogged).toBe(5)
})

// At 57.5 minutes, two blocks of 25 and one break of 5 are over and the second break is at 2.5.
// The 7.5 minutes of break are rounded down only after they are added up.
it.each([
  ['whole minutes only', 24.98, 24, 0, false],
  ['focus and breaks separately', 57.5, 50, 7, false],
  ['nothing past the end', 1000, 100, 15, true],
])('credits %s', (_, minutes, focus, pause, completed) => {
  expect(creditOf(begin(timer), at(minutes))).toEqual({
    focusMinutesLogged: focus,
    breakMinutesLogged: pause,
    completed,
  })
})
