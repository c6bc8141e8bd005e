/*
 * Checks the numbers behind the habit statistics and the layout of their charts. The first test
 * follows four shared habits from daily scores through totals and the mean to the ranking, while
 * the other tests hand plain numbers or days to the chart helpers. The dates are fixed, so the
 * results don't depend on the day of the run.
 */
import { expect, test } from 'vitest'
import { emptyHabit } from '../model'
import { labelEvery, runsOf } from './CompletionTrend'
import { calendarLayout, flowLayout, levelOf, monthChange } from './heatmap'
import { meanOf, ranked, scoresOf, timesLogged, totalOf } from './statistics'

const TODAY = '2026-03-11'
const createdAt = '2026-03-09T08:00:00'
const done = emptyHabit({
  title: 'Done',
  createdAt,
  log: { '2026-03-09': 1, '2026-03-10': 1, '2026-03-11': 1 },
})
const half = emptyHabit({ title: 'Half', createdAt, target: 4, log: { '2026-03-09': 4, '2026-03-10': 2 } })
const idle = emptyHabit({ title: 'Idle', createdAt: '2026-04-01T08:00:00' })
const old = emptyHabit({ title: 'Old', createdAt, archived: true, log: { '2026-03-10': 5 } })

test('archived habits count only for the times logged and in the ranking', () => {
  const habits = [idle, half, old, done]
  // The five days are 2026-03-07 to 2026-03-11. The first two lie before the earliest creation
  // date, so nothing is due. On 2026-03-10, Half has 2 of 4 and doesn't count as done, which gives
  // 1 of 2.
  const points = scoresOf(habits, TODAY, 5, 1)
  expect(points.map((point) => [point.done, point.due])).toEqual([
    [0, 0],
    [0, 0],
    [2, 2],
    [1, 2],
    [1, 2],
  ])
  expect(totalOf(points)).toMatchObject({ done: 4, due: 6 })
  expect(meanOf(points)).toEqual({ mean: 2 / 3, days: 3 })
  // 3 from Done, 4 + 2 from Half and 5 from the archived Old make 14.
  expect(timesLogged(habits, points)).toBe(14)
  expect(ranked(habits, '2026-03-07', TODAY, 1).map(({ habit }) => habit.title)).toEqual([
    'Done',
    'Half',
    'Old',
    'Idle',
  ])
})

test('a day with nothing due interrupts the line', () => {
  const points = [1, 0, 2, 1].map((due, index) => ({
    day: `2026-03-0${index + 1}`,
    done: 0,
    due,
    fraction: 0,
  }))
  expect(runsOf(points)).toEqual([[0], [2, 3]])
  expect([labelEvery(90, 1000), labelEvery(5, 1000), labelEvery(30, 10)]).toEqual([5, 1, 30])
})

test('heat levels begin just above a quarter, a half and three quarters', () => {
  expect([0, 0.01, 0.25, 0.26, 0.5, 0.75, 0.76, 1].map(levelOf)).toEqual([0, 1, 1, 2, 2, 3, 4, 4])
})

test.each([
  [1062, 32, 32],
  [1110, 86, 29],
  [318, 86, 9],
  [318, 32, 11],
  [1110, 7, 7],
])('in %i px, %i days are shown in rows of %i', (width, count, columns) => {
  const grid = flowLayout(width, count)
  expect(grid.columns).toBe(columns)
  expect(grid.cell).toBeGreaterThan(20)
  expect(grid.cell).toBeLessThanOrEqual(44)
  const taken = columns * grid.cell + (columns - 1) * grid.gap
  expect(taken).toBeLessThan(width + 0.01)
  // Cells at the limit of 44 px need not fill the row: 7 of them take 308 px of 1110, plus six
  // gaps.
  if (grid.cell < 44) expect(taken).toBeCloseTo(width)
})

test('the cells of a year fill its card, and each month is named above its first whole week', () => {
  expect([0, 300, 950, 3000].map((width) => calendarLayout(width, 53).cell)).toEqual([12, 10, 14, 26])
  const weeks = [['2025-12-29'], ['2026-01-05'], ['2026-01-12'], ['2026-02-02']]
  // The week of 2025-12-29 contains 1 January but starts in December, so the name waits for
  // 2026-01-05.
  expect(weeks.map((_, index) => monthChange(weeks, index))).toEqual(['', 'Jan', '', 'Feb'])
  expect(monthChange(weeks.slice(1), 0)).toBe('Jan')
})
