/*
 * Checks which day a repeating task is due next, and that its reminders move by the same number of
 * days. The table passes a due day and a recurrence to `nextRepetition` with a fixed `today`, so
 * no case depends on the real date. The second test covers tasks without a valid due day and
 * results without a next time.
 */
import { expect, test } from 'vitest'
import { nextRepetition } from './nextRepetition.ts'

const today = '2026-03-10'

// Every 3 days from 28 February: today is 10 days later, so counting starts at 3 intervals, which
// gives 9 March. That is before today, so a fourth leads to 12 March.
test.each<[case_: string, every: string, interval: unknown, due: string, next: string, day?: number]>([
  ['one interval later, even if it was done early', 'week', 2, '2026-03-12', '2026-03-26'],
  ['as many intervals later as it takes to reach today', 'day', 3, '2026-02-28', '2026-03-12'],
  ['today, if an interval ends today', 'week', 1, '2026-02-24', '2026-03-10'],
  ['tomorrow, if it was due today', 'day', 1, '2026-03-10', '2026-03-11'],
  ['one week later without an interval', 'week', undefined, '2026-03-09', '2026-03-16'],
  ['on the last day of a shorter month', 'month', 1, '2026-03-31', '2026-04-30'],
  ['on the 31st again after a shorter month', 'month', 1, '2026-04-30', '2026-05-31', 31],
  ['on the day of the month to which the user has moved it', 'month', 1, '2026-04-12', '2026-05-12', 31],
  ['today, even after two thousand years', 'day', 1, '0026-03-10', '2026-03-10'],
  [
    'one day later if the interval is invalid',
    'day',
    { valueOf: 1, toString: 1 },
    '2026-03-10',
    '2026-03-11',
  ],
  [
    'on a whole day, even if the day of the month is a fraction',
    'month',
    1,
    '2026-04-30',
    '2026-05-30',
    30.5,
  ],
  ['on 28 February, a year or more after a leap day', 'year', 1, '2024-02-29', '2027-02-28'],
])('a repeating task is next due %s', (_, every, interval, due_date, next, day) => {
  const due = nextRepetition(
    { due_date, reminders: [`${due_date}T09:00`], recurrence: { every, interval, day } },
    today,
  )
  expect(due).toMatchObject({ due_date: next, reminders: [`${next}T09:00`] })
})

test('moves reminders of a task without a due day, and accepts invalid values', () => {
  const recurrence = { every: 'day' }
  expect(nextRepetition({ due_date: null, reminders: ['2026-03-10T20:00'], recurrence }, today)).toEqual({
    reminders: ['2026-03-11T20:00'],
  })
  expect(nextRepetition({ due_date: 'soon', reminders: [], recurrence }, today)).toEqual({})
  // One day after the last day of the year 9999 is no valid day, so there is no next time.
  expect(nextRepetition({ due_date: '9999-12-31', reminders: [], recurrence }, today)).toBeNull()
  // Plain objects inherit a property with this name. The units are in a `Map`, which does not find
  // it.
  expect(
    nextRepetition({ due_date: today, reminders: [], recurrence: { every: 'constructor' } }, today),
  ).toBeNull()
})
