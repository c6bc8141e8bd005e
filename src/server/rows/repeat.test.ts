/*
 * Checks the day and the reminders that `repeated` returns for a finished task, with `today` fixed
 * so that the results stay the same. The table gives each task one reminder at 09:00 on its due
 * day, which has to end up on the new due day at the same hour. The second test takes away the
 * valid due day.
 */
import { expect, test } from 'vitest'
import { repeated } from './repeat.ts'

const today = '2026-03-10'

// Every 3 days from 28 February gives 3, 6, 9 and 12 March. The first of these that is not before
// 10 March is the 12th.
test.each<[case_: string, every: string, interval: unknown, due: string, next: string, day?: number]>([
  ['one interval, although done early', 'week', 2, '2026-03-12', '2026-03-26'],
  ['as many intervals as lead past yesterday', 'day', 3, '2026-02-28', '2026-03-12'],
  ['today again, when it is late', 'week', 1, '2026-02-24', '2026-03-10'],
  ['not today again, when it is done in time', 'day', 1, '2026-03-10', '2026-03-11'],
  ['without an interval', 'week', undefined, '2026-03-09', '2026-03-16'],
  ['the last day of a shorter month', 'month', 1, '2026-03-31', '2026-04-30'],
  ['back to the 31st after a shorter month', 'month', 1, '2026-04-30', '2026-05-31', 31],
  ['on the day that the user moved it to', 'month', 1, '2026-04-12', '2026-05-12', 31],
  ['after two thousand years', 'day', 1, '0026-03-10', '2026-03-10'],
  ['with an interval of no sense', 'day', { valueOf: 1, toString: 1 }, '2026-03-10', '2026-03-11'],
  ['with a day of no sense', 'month', 1, '2026-04-30', '2026-05-30', 30.5],
  ['a leap day', 'year', 1, '2024-02-29', '2027-02-28'],
])('a task is due next: %s', (_, every, interval, due_date, next, day) => {
  const due = repeated(
    { due_date, reminders: [`${due_date}T09:00`], recurrence: { every, interval, day } },
    today,
  )
  expect(due).toMatchObject({ due_date: next, reminders: [`${next}T09:00`] })
})

test('reminders move on alone without a due day, and texts that are no day stop nothing', () => {
  const recurrence = { every: 'day' }
  expect(repeated({ due_date: null, reminders: ['2026-03-10T20:00'], recurrence }, today)).toEqual({
    reminders: ['2026-03-11T20:00'],
  })
  // An empty result still lets the task repeat, with nothing moved. Null, as in the next two
  // cases, means that there is no repetition.
  expect(repeated({ due_date: 'soon', reminders: [], recurrence }, today)).toEqual({})
  expect(repeated({ due_date: '9999-12-31', reminders: [], recurrence }, today)).toBeNull()
  expect(repeated({ due_date: today, reminders: [], recurrence: { every: 'constructor' } }, today)).toBeNull()
})
