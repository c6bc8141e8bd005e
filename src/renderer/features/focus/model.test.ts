/*
 * Pins down the pure calculations of the focus model: fitting a plan to a task, repairing stored
 * sessions, sorting sessions into days and weeks, and formatting. Tables pair inputs with expected
 * results. Sessions are built by newSession through begin, and a case then overrides just the
 * fields it is about.
 */
import { describe, expect, it, test } from 'vitest'
import {
  clampField,
  describeSession,
  formatClock,
  formatMinutes,
  loadSession,
  newSession,
  planForTask,
  sessionsOn,
  weekBuckets,
  type FocusPlan,
  type FocusSession,
} from './model'

const START = Date.parse('2026-03-13T09:00:00.000Z')
const timer: FocusPlan = { focusMinutes: 25, breakMinutes: 5, cycles: 4, mode: 'timer' }
const stopwatch: FocusPlan = { ...timer, mode: 'stopwatch' }
const begin = (plan: FocusPlan) => newSession({ plan }, START)

describe('the plan for a task', () => {
  it.each([
    [25, 25, 1, 5],
    [40, 20, 2, 3],
    [70, 25, 3, 5],
    [90, 45, 2, 10],
    [100, 50, 2, 10],
    [130, 25, 5, 5],
    [420, 60, 6, 10],
    [9000, 60, 6, 10],
  ])(
    'with %i minutes left has blocks of %i minutes (%i of them) and breaks of %i',
    (left, focus, cycles, pause) => {
      // Adding 30 to both numbers leaves the first column as the remaining time. With 70 left, 3 ×
      // 25 overshoots by 5 and scores 7.5, beating 60 × 1, which falls short by 10. With 420 or
      // 9000 left, each block length would need more than six cycles, so the starting value of 6 ×
      // 60 stands.
      const plan = planForTask({ effortMinutes: left + 30, actualMinutes: 30 }, timer)
      expect(plan).toEqual({ focusMinutes: focus, cycles, breakMinutes: pause, mode: 'timer' })
    },
  )

  it.each([
    ['an estimate', { effortMinutes: null, actualMinutes: 0 }],
    ['time left', { effortMinutes: 30, actualMinutes: 45 }],
  ])('without %s is the plan of the page', (_, task) => {
    // Checks identity, not equality: the fallback comes back untouched, so its stopwatch mode
    // survives. 30 − 45 is limited to 0, which counts as nothing left, just like a missing
    // estimate.
    expect(planForTask(task, stopwatch)).toBe(stopwatch)
  })
})

it.each([
  ['focusMinutes', '0', 1],
  ['focusMinutes', '99999999999999', 180],
  ['breakMinutes', '', 0],
  ['cycles', undefined, 1],
  ['cycles', 2.6, 3],
] as const)('clampField: %s of %j becomes %i', (field, value, expected) => {
  expect(clampField(field, value)).toBe(expected)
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

  it('gets valid values in place of invalid ones', () => {
    const session = loadSession(
      stored({
        plan: { focusMinutes: '0', cycles: 1e9 },
        breaks: [{ at: 20, ms: 5 }, null, { at: 10, ms: '5' }, { at: 1, ms: -1 }],
        pausedMs: 'long',
      }),
    )
    // The missing break length comes from the default plan. The null break turns into one of 0 ms
    // and is dropped with the negative one; the rest are sorted by position.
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

test('uses local days, starts the week on the chosen day, and does not count example sessions as worked', () => {
  const late = {
    ...begin(timer),
    startedAt: new Date(2026, 2, 15, 0, 30).toISOString(),
    focusMinutesLogged: 25,
  }
  expect(sessionsOn([late], '2026-03-15')).toEqual([late])
  const example = { ...late, isSample: true }
  expect(sessionsOn([example], '2026-03-15')).toEqual([example])
  // 15 March 2026 is a Sunday, so a week starting on Saturday (6) has it at index 1. The example
  // drops out beside a real session, giving 25 minutes and not 50.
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
])('formats %f minutes as %s', (minutes, text) => expect(formatMinutes(minutes)).toBe(text))

it.each([
  ['  ', timer, '4 × 25m block'],
  ['', { ...timer, cycles: 1 }, '25m block'],
  ['', stopwatch, 'Open-ended block'],
  [' Essay ', timer, 'Essay'],
])('a session titled "%s" is described by its title, or else by its plan', (title, plan, name) => {
  expect(describeSession({ title, plan })).toBe(name)
})
