import { describe, expect, it, test } from 'vitest'
import {
  clampField,
  creditOf,
  describeSession,
  elapsedMs,
  formatClock,
  formatMinutes,
  loadSession,
  newSession,
  phaseAt,
  phasesOf,
  planForTask,
  planMinutes,
  sessionsOn,
  weekBuckets,
  withBreak,
  withPause,
  withRestart,
  withResume,
  withSkip,
  type FocusPlan,
  type FocusSession,
} from './model'

const START = Date.parse('2026-03-13T09:00:00.000Z')
const at = (minutes: number) => START + minutes * 60_000
const timer: FocusPlan = { focusMinutes: 25, breakMinutes: 5, cycles: 4, mode: 'timer' }
const stopwatch: FocusPlan = { ...timer, mode: 'stopwatch' }
const begin = (plan: FocusPlan) => newSession({ plan }, START)

describe('a plan for a task', () => {
  it.each([
    [25, 25, 1, 5],
    [40, 20, 2, 3],
    [70, 25, 3, 5],
    [90, 45, 2, 10],
    [100, 50, 2, 10],
    [130, 25, 5, 5],
    [420, 60, 6, 10],
    [9000, 60, 6, 10],
  ])('of %i minutes has blocks of %i, %i times, with breaks of %i', (left, focus, cycles, pause) => {
    const plan = planForTask({ effortMinutes: left + 30, actualMinutes: 30 }, timer)
    expect(plan).toEqual({ focusMinutes: focus, cycles, breakMinutes: pause, mode: 'timer' })
  })

  it.each([
    ['an estimate', { effortMinutes: null, actualMinutes: 0 }],
    ['time left', { effortMinutes: 30, actualMinutes: 45 }],
  ])('without %s stays the page’s own', (_, task) => {
    expect(planForTask(task, stopwatch)).toBe(stopwatch)
  })
})

it.each([
  ['focusMinutes', '0', 1],
  ['focusMinutes', '99999999999999', 180],
  ['breakMinutes', '', 0],
  ['cycles', undefined, 1],
  ['cycles', 2.6, 3],
] as const)('%s of %j is %i', (field, value, expected) => {
  expect(clampField(field, value)).toBe(expected)
})

it.each([
  [timer, 115],
  [{ ...timer, breakMinutes: 0, cycles: 3 }, 75],
  [{ ...timer, cycles: 1 }, 25],
])('a plan has no break after its last block: %j', (plan, minutes) => {
  expect(planMinutes(plan)).toBe(minutes)
})

test('a stopwatch is parted by the breaks that were taken', () => {
  let session = withBreak(begin(stopwatch), at(10))
  expect(withBreak(session, at(12))).toBe(session)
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
  expect(phaseAt(session, at(36))).toMatchObject({ kind: 'focus', cycle: 3, intoMs: 60_000, fraction: 0 })
  expect(creditOf(session, at(36))).toEqual({
    focusMinutesLogged: 26,
    breakMinutesLogged: 10,
    completed: true,
  })
})

test('a break taken in a pause begins when the session goes on', () => {
  const paused = withPause(begin(stopwatch), at(10))
  const session = withResume(withBreak(paused, at(20)), at(40))
  expect(phaseAt(session, at(41))).toMatchObject({ kind: 'break', remainingMs: 4 * 60_000 })
})

test('a pause takes no time, however long it was', () => {
  const paused = withPause(begin(timer), at(10))
  expect(elapsedMs(paused, at(500))).toBe(10 * 60_000)
  expect(phaseAt(withResume(paused, at(500)), at(501))).toMatchObject({ index: 0, intoMs: 11 * 60_000 })
})

test('a skipped rest counts, a phase that starts again does not', () => {
  const skipped = withSkip(begin(timer), at(10))
  expect(phaseAt(skipped, at(10))).toMatchObject({ kind: 'break', intoMs: 0 })
  expect(creditOf(skipped, at(10)).focusMinutesLogged).toBe(25)
  // Or one that began after midnight would be filed on the day before.
  expect(skipped.startedAt).toBe(new Date(START).toISOString())
  expect(phaseAt(withRestart(skipped, at(12)), at(12))).toMatchObject({ kind: 'break', intoMs: 0 })
  const again = withRestart(begin(timer), at(10))
  expect(phaseAt(again, at(10))).toMatchObject({ index: 0, intoMs: 0 })
  expect(creditOf(again, at(15)).focusMinutesLogged).toBe(5)
})

it.each([
  ['whole minutes only', 24.98, 24, 0, false],
  ['both kinds for themselves', 57.5, 50, 7, false],
  ['nothing past the end', 1000, 100, 15, true],
])('credits %s', (_, minutes, focus, pause, completed) => {
  expect(creditOf(begin(timer), at(minutes))).toEqual({
    focusMinutesLogged: focus,
    breakMinutesLogged: pause,
    completed,
  })
})

describe('a stored session', () => {
  const stored = (fields: object) => ({ ...begin(timer), ...fields }) as Partial<FocusSession>

  it.each([
    ['no start', { startedAt: undefined }],
    ['an unreadable start', { startedAt: 'soon' }],
    ['an unreadable pause', { pausedAt: 'now and then' }],
  ])('with %s is dropped', (_, fields) => {
    expect(loadSession(stored(fields))).toBeNull()
  })

  it('is mended where that is possible', () => {
    const session = loadSession(
      stored({
        plan: { focusMinutes: '0', cycles: 1e9 },
        breaks: [{ at: 20, ms: 5 }, null, { at: 10, ms: '5' }, { at: 1, ms: -1 }],
        pausedMs: 'long',
      }),
    )
    expect(session).toMatchObject({
      plan: { focusMinutes: 1, breakMinutes: 5, cycles: 12, mode: 'timer' },
      breaks: [
        { at: 10, ms: 5 },
        { at: 20, ms: 5 },
      ],
      pausedMs: 0,
    })
  })
})

test('days are local, a week begins on the chosen one, and examples never count as worked', () => {
  const late = {
    ...begin(timer),
    startedAt: new Date(2026, 2, 15, 0, 30).toISOString(),
    focusMinutesLogged: 25,
  }
  expect(sessionsOn([late], '2026-03-15')).toEqual([late])
  const example = { ...late, isSample: true }
  expect(sessionsOn([example], '2026-03-15')).toEqual([example])
  const week = weekBuckets([late, example], '2026-03-15', 6)
  expect(week.map(({ label }) => label).join(' ')).toBe('Sat Sun Mon Tue Wed Thu Fri')
  expect(week[1]).toMatchObject({ minutes: 25, today: true, future: false })
})

it.each([
  [59_001, '01:00'],
  [0, '00:00'],
  [3_600_000, '1:00:00'],
])('a clock shows %i ms as %s', (ms, text) => expect(formatClock(ms)).toBe(text))

it.each([
  [59.6, '1h'],
  [90, '1h 30m'],
  [-5, '0m'],
])('%f minutes read %s', (minutes, text) => expect(formatMinutes(minutes)).toBe(text))

it.each([
  ['  ', timer, '4 × 25m block'],
  ['', { ...timer, cycles: 1 }, '25m block'],
  ['', stopwatch, 'Open-ended block'],
  [' Essay ', timer, 'Essay'],
])('a session titled "%s" is called by its plan or title', (title, plan, name) => {
  expect(describeSession({ title, plan })).toBe(name)
})
