/*
 * These tests put one small ledger and one set of categories through readStatistics and
 * cumulativeSeries, and compare the figures with each other and with fixed numbers. The pie slices
 * and the axis helpers get inputs of their own. LEDGER and SETTINGS are shared, so changing an
 * amount shifts the expected values in several tests.
 */
import { expect, test } from 'vitest'
import type { Period } from '@/lib/periods'
import { emptyTransaction, type Transaction } from '../model'
import { labelEvery, niceMax } from './axis'
import { cumulativeSeries } from './series'
import { pieSlices } from './slices'
import { readStatistics } from './statistics'

const at = (date: string, amount: number, fields: Partial<Transaction> = {}) =>
  emptyTransaction({ date, amount, ...fields })
const income = { kind: 'income' } as const

/**
 * One date can't be read and the last row is out of date order. "constructor" is a name that plain
 * objects inherit, so looking it up in one would find something that isn't a category.
 */
const LEDGER = [
  at('2025-11-20', 100, income),
  at('long ago', 7),
  at('2026-01-05', 50, { categoryId: 'food' }),
  at('2026-02-03', 30, { categoryId: 'constructor' }),
  at('2026-02-28', 5000, income),
  at('2026-02-28', 9001, { categoryId: 'food' }),
  at('2026-02-11', 30),
]
const SETTINGS = {
  openingBalance: 1000,
  categories: [
    { id: 'fun', label: 'Fun', limit: 500 },
    { id: 'food', label: 'Food', limit: 9000 },
    { id: 'home', label: 'Home' },
  ],
}
const read = (period: Period, day = '2026-02-10') => readStatistics(LEDGER, SETTINGS, period, day)

test('the chart, the balances and the categories agree in every period', () => {
  for (const period of ['month', 'year', 'all'] as const) {
    const { opening, closing, total, categories, series } = read(period)
    const last = series.at(-1)
    expect(last?.expense).toBe(total)
    expect(categories.reduce((sum, { spent }) => sum + spent, 0)).toBe(total)
    expect(closing - opening).toBe((last?.income ?? 0) - total)
  }
  expect([read('month'), read('day'), read('year')].map(({ series }) => series.length)).toEqual([28, 0, 12])
})

test('categories are ranked by their expenses, including deleted ones and those with only a limit', () => {
  const { categories, over } = read('month')
  // Food had 50 in January, so its change is 9001 - 50 = 8951. Home has neither a limit nor
  // expenses and is left out.
  expect(categories.map(({ label, spent, delta }) => [label, spent, delta])).toEqual([
    ['Food', 9001, 8951],
    ['constructor', 30, 30],
    ['Uncategorised', 30, 30],
    ['Fun', 0, 0],
  ])
  expect(over.map(({ id, by }) => [id, by])).toEqual([['food', 1]])
  // Nothing is dated 10 February, yet the day reports the overspending of its month.
  expect(read('day').over).toEqual(over)
  expect(read('year').over).toEqual([])
})

test('"All time" runs from the first month to the last, and invalid dates count for the first', () => {
  const series = cumulativeSeries(LEDGER, 'all', '')
  // The unreadable date puts 7 in November, December carries it on, January adds 50, and February
  // adds 9001 + 30 + 30.
  expect(series.map(({ label, expense }) => [label, expense])).toEqual([
    ['Nov 25', 7],
    ['Dec 25', 7],
    ['Jan 26', 57],
    ['Feb 26', 9118],
  ])
  expect(cumulativeSeries([at('soon', 5)], 'all', '')).toMatchObject([{ expense: 5 }])
  expect(cumulativeSeries([], 'all', '')).toEqual([])
})

test('small categories share the last slice, and the slices fill the circle', () => {
  const stats = (count: number) =>
    Array.from({ length: count }, (_, index) => ({
      id: `${index}`,
      label: `${index}`,
      spent: 10 - index,
      delta: 0,
    }))
  expect(pieSlices(stats(6), 45)).toHaveLength(6)
  // Five slices stay whole (10 to 6), and the last two merge into 5 + 4 = 9.
  const slices = pieSlices(stats(7), 49)
  expect(slices.map(({ label, spent }) => [label, spent]).slice(4)).toEqual([
    ['4', 6],
    ['2 smaller', 9],
  ])
  expect(slices.at(-1)?.to).toBeCloseTo(1.5 * Math.PI)
})

test("axes end at round numbers, and their labels don't touch", () => {
  expect([0, 1, 123456, 200000, 200001, 760000].map(niceMax)).toEqual([1, 1, 150000, 200000, 250000, 1000000])
  // A width of 500 has room for 10 labels of 46, and 31 / 10 rounds up to 4.
  expect([labelEvery(31, 500), labelEvery(12, 900), labelEvery(3, 10)]).toEqual([4, 1, 3])
})
