/*
 * Checks the habit rules in `./model`: counting, schedules, day states, streaks, rates, perfect
 * days, and the table's query. Everything is measured against the fixed `TODAY`, and the expected
 * numbers depend on it being a Wednesday whose week began on Monday 2026-03-09. The helpers below
 * build habits that are old enough for the creation date not to matter, unless a test sets
 * `createdAt` itself.
 */
import { describe, expect, test } from 'vitest'
import { addDays, daysFrom } from '@/lib/dates'
import {
  completionRate,
  countAfter,
  dayMessage,
  dayScore,
  dayState,
  describeSchedule,
  emptyHabit,
  HABIT_QUERY,
  onDayList,
  perfectRun,
  scheduleOf,
  streaksOf,
  withLog,
  type Habit,
  type HabitSchedule,
} from './model'

/** A Wednesday. */
const TODAY = '2026-03-11'
/**
 * A negative number gives a later day, so `ago(-1)` is tomorrow.
 */
const ago = (days: number) => addDays(TODAY, -days)
const schedule = (fields: Partial<HabitSchedule>): HabitSchedule => ({
  ...emptyHabit().schedule,
  ...fields,
})
const MON_WED_FRI = schedule({ kind: 'weekdays', days: [5, 1, 3] })
const WEEKLY = schedule({ kind: 'weekly', timesPerWeek: 3 })

/** Returns a habit that was created long ago and is done on the given days. */
const habit = (done: readonly string[], fields: Partial<Habit> = {}) =>
  emptyHabit({
    createdAt: '2025-01-01T08:00:00',
    log: Object.fromEntries(done.map((day) => [day, fields.target ?? 1])),
    ...fields,
  })

// The expected counts are in the order up, down, full. With a target of 3, a count of 3 goes up to
// 4, which is beyond the target and becomes 0; a count of 0 goes down to -1, which becomes 3. A
// count of 5 is still 4 after one step down, so it also becomes 0.
test.each([
  [3, 0, [1, 3, 3]],
  [3, 2, [3, 1, 3]],
  [3, 3, [0, 2, 0]],
  [3, 4, [0, 3, 0]],
  [3, 5, [0, 0, 0]],
  [1, 0, [1, 1, 1]],
  [1, 1, [0, 0, 0]],
])('with a target of %i, a day with a count of %i goes up, down or full to %j', (target, count, expected) => {
  const now = { target, log: { [TODAY]: count } }
  expect([countAfter(now, TODAY, 1), countAfter(now, TODAY, -1), countAfter(now, TODAY, 'fill')]).toEqual(
    expected,
  )
})

test('a count of 0 removes the entry of its day', () => {
  const { log } = habit([TODAY, ago(1)])
  expect(withLog({ log }, TODAY, 0)).toEqual({ [ago(1)]: 1 })
  // `withLog` must return a new log and leave the given one as it was, because results are cached
  // by habit object.
  expect(log).toHaveProperty(TODAY)
})

// Stored schedules may be incomplete or invalid. Days are sorted, an empty list falls back to
// Monday to Friday, 99 times is clamped to 7, and an unknown kind or null counts as daily.
test.each([
  [{}, 'Every day'],
  [{ kind: 'weekdays', days: [6, 0] }, 'Sun, Sat'],
  [{ kind: 'weekdays', days: [0, 1, 2, 3, 4, 5, 6] }, 'Every day'],
  [{ kind: 'weekdays', days: [] }, 'Mon, Tue, Wed, Thu, Fri'],
  [{ kind: 'weekly', timesPerWeek: 1 }, '1× a week'],
  [{ kind: 'weekly', timesPerWeek: 99 }, '7× a week'],
  [{ kind: 'yearly' }, 'Every day'],
  [null, 'Every day'],
])('the schedule %j is described as "%s"', (stored, text) => {
  expect(describeSchedule(emptyHabit({ schedule: stored as HabitSchedule }))).toBe(text)
  // The list of days must be filled even for kinds that do not use it.
  expect(scheduleOf(emptyHabit({ schedule: stored as HabitSchedule })).days).not.toEqual([])
})

// The order of the checks in `dayState` matters here. A count wins over the date, so tomorrow can
// be "done" and a day before the creation can be "partial". A day off stays "off" even in the
// future, and a weekly habit has no "missed" days, only "off" ones.
test.each([
  ['due', {}, TODAY],
  ['missed', {}, ago(1)],
  ['future', {}, ago(-1)],
  ['done', { log: { [ago(-1)]: 1 } }, ago(-1)],
  ['partial', { target: 2, log: { [ago(1)]: 1 } }, ago(1)],
  ['before', { createdAt: `${ago(3)}T12:00:00` }, ago(4)],
  ['partial', { createdAt: `${ago(3)}T12:00:00`, target: 2, log: { [ago(4)]: 1 } }, ago(4)],
  ['off', { schedule: MON_WED_FRI }, ago(1)],
  ['off', { schedule: MON_WED_FRI }, ago(-1)],
  ['off', { schedule: WEEKLY }, ago(1)],
  ['due', { schedule: WEEKLY }, TODAY],
])('a day can be "%s"', (state, fields, day) => {
  expect(dayState(habit([], fields), day, TODAY)).toBe(state)
})

describe('streaks', () => {
  // These 21 days end yesterday, so today is not among them.
  const days = daysFrom(ago(21), 21)
  const week = (start: string, count: number) => daysFrom(start, count)
  // The two numbers are the current and the best streak. In the case with days off, Friday and
  // Monday count, Tuesday the 10th is done but not scheduled, and the unfinished Wednesday is
  // dropped, which leaves 2.
  test.each<[string, Habit, number, number]>([
    ['do not end while today is unfinished', habit(days), 21, 21],
    ['include today once it is done', habit([...days, TODAY]), 22, 22],
    ['end with a missed day', habit([...daysFrom(ago(20), 18), TODAY]), 1, 18],
    ['skip days off', habit(['2026-03-06', '2026-03-09', '2026-03-10'], { schedule: MON_WED_FRI }), 2, 2],
    ['ignore days before the habit was created', habit(days, { createdAt: `${ago(3)}T12:00:00` }), 3, 3],
    [
      'count weeks, and do not end while this week is unfinished',
      habit([...week('2026-02-23', 3), ...week('2026-03-02', 3), '2026-03-09'], { schedule: WEEKLY }),
      2,
      2,
    ],
    [
      'include this week once it has enough done days',
      habit([...week('2026-03-02', 3), ...week('2026-03-09', 3)], { schedule: WEEKLY }),
      2,
      2,
    ],
    [
      'end with a week that has too few done days',
      habit([...week('2026-02-23', 3), '2026-03-02'], { schedule: WEEKLY }),
      0,
      1,
    ],
    ['are 0 for a habit that is created tomorrow', habit([], { createdAt: `${ago(-1)}T12:00:00` }), 0, 0],
  ])('%s', (_, given, current, best) => {
    expect(streaksOf(given, TODAY, 1)).toEqual({ current, best })
  })
})

test('the completion rate counts what was due since the habit was created, including this week', () => {
  // Due are the day of creation, the two days after it and today, so 2 of 4. Unlike a streak, the
  // rate does count an unfinished today.
  const recent = habit([ago(1), ago(2)], { createdAt: `${ago(3)}T12:00:00` })
  expect(completionRate(recent, ago(29), TODAY, 1)).toEqual({ done: 2, due: 4, fraction: 0.5 })
  // The period touches two weeks: the first has its three done days, the current one has none yet.
  const weekly = habit(daysFrom('2026-03-02', 3), { schedule: WEEKLY })
  expect(completionRate(weekly, '2026-03-02', TODAY, 1)).toEqual({ done: 1, due: 2, fraction: 0.5 })
})

test('a weekly habit is no longer due once its week has enough done days', () => {
  // The third done day is the Thursday after `TODAY`. `weekMet` counts the entire week, so
  // Wednesday is already not due. Tuesday stays listed because it is done itself, and the 16th
  // starts a new week.
  const met = habit(['2026-03-09', '2026-03-10', '2026-03-12'], { schedule: WEEKLY })
  expect(['2026-03-10', TODAY, '2026-03-16'].map((day) => onDayList(met, day))).toEqual([true, false, true])
  expect(onDayList({ ...met, archived: true }, '2026-03-10')).toBe(false)
  const young = habit([], { createdAt: `${TODAY}T12:00:00` })
  // `met` is not on today's list, `young` is due but not done, and the third habit is done: 1 of
  // 2.
  expect(dayScore([met, young, habit([TODAY])], TODAY)).toEqual({ done: 1, due: 2, fraction: 0.5 })
  expect(onDayList(young, ago(1))).toBe(false)
})

test.each([
  [0, 0, 'Nothing is scheduled for today.'],
  [0, 1, '1 habit to log today.'],
  [0, 4, '4 habits to log today.'],
  [2, 5, '3 more to go — 2 of 5 logged.'],
  [5, 5, 'Everything scheduled for today is logged.'],
])('the message for %i of %i habits is "%s"', (done, due, text) => {
  expect(dayMessage({ done, due })).toBe(text)
})

test('a run of perfect days skips days off, an unfinished today, and archived habits', () => {
  // Going back from today, the 9th, 6th and 4th are complete, and Monday the 2nd ends the run. The
  // archived habit has no entries, so it would end the run yesterday if it were counted.
  const gym = habit(['2026-03-04', '2026-03-06', '2026-03-09'], { schedule: MON_WED_FRI })
  const left = habit([], { archived: true })
  expect(perfectRun([gym, left], TODAY)).toBe(3)
  expect(perfectRun([{ ...gym, log: { ...gym.log, [TODAY]: 1 } }], TODAY)).toBe(4)
  // The second habit is daily and never done, so yesterday already breaks the run.
  expect(perfectRun([gym, habit([])], TODAY)).toBe(0)
  expect(perfectRun([left], TODAY)).toBe(0)
})

test('habits can be found by schedule, filtered by state, and sorted with archived ones last', () => {
  const [run, read, old] = [
    habit([ago(1)], { title: 'Run', schedule: MON_WED_FRI }),
    habit([ago(1), TODAY], { title: 'Read' }),
    habit(daysFrom(ago(9), 10), { title: 'Old', archived: true }),
  ] as const
  const { matchesQuery, matchesFilters, emptyFilters, sort } = HABIT_QUERY
  expect([run, read].filter((each) => matchesQuery(each, 'mon'))).toEqual([run])
  const passing = (state: string) =>
    [run, read, old].filter((each) => matchesFilters(each, { ...emptyFilters, state }, TODAY)).length
  // "Run" is due today, but has no streak: its only entry is on a Tuesday, which is not scheduled.
  // "Old" is done today and on a streak, and also counts as "off", because archived habits are on
  // no day's list.
  expect(['due', 'done', 'off', 'streak'].map(passing)).toEqual([1, 2, 1, 2])
  // Two kinds and two tags are four choices, but each condition counts once.
  const chosen = { state: null, kinds: ['daily', 'weekly'], tags: ['health', 'home'] }
  expect(HABIT_QUERY.countFilters(chosen)).toBe(2)
  const titles = sort([old, run, read], [{ field: 'streak', dir: 'desc' }], true, TODAY).map(
    ({ title }) => title,
  )
  // "Old" has the longest streak, 10 days, but `rank` keeps it last even in descending order.
  expect(titles).toEqual(['Read', 'Run', 'Old'])
})
