/*
 * Checks the calculations behind the budget page: running balances, monthly limits, period totals,
 * and the filters and search of the table. Small lists with hand-made ids make each expected
 * number traceable.
 */
import { sampleTransactions } from '@samples/transactions'
import { expect, test } from 'vitest'
import { periodRange } from '@/lib/periods'
import {
  categorySpend,
  emptyTransaction,
  openingFor,
  readLedger,
  totals,
  TRANSACTION_QUERY,
  within,
  type Transaction,
  type TransactionFilters,
} from './model'

/**
 * All rows share one creation time unless a test overrides it, so ties on the same day fall back
 * to the order of the list.
 */
const at = (id: string, date: string, amount: number, fields: Partial<Transaction> = {}) =>
  emptyTransaction({ id, date, amount, createdAt: '2026-03-01T10:00:00.000Z', ...fields })
/**
 * Only food has a limit. Other categories get 0, which readLedger treats as no limit.
 */
const limits = new Map<string | null, number>([['food', 9000]])
const read = (rows: readonly Transaction[], opening = 0) =>
  readLedger(rows, opening, (id) => limits.get(id) ?? 0)
const record = (map: ReadonlyMap<string, number>) => Object.fromEntries(map)

test('balances follow the date, then the time of creation, then the order of the list', () => {
  const { balances } = read(
    [
      at('late', '2026-03-03', 3000),
      at('second', '2026-03-02', 1),
      at('third', '2026-03-02', 10),
      at('early', '2026-03-01', 1000, { kind: 'income' }),
      at('first', '2026-03-02', 100, { createdAt: '' }),
      at('no day', 'soon', 5),
    ],
    10000,
  )
  // The invalid date comes first: 10000 - 5 = 9995, then the income gives 10995. 'first' precedes
  // 'second' because its empty creation time sorts before the others.
  expect(record(balances)).toEqual({
    'no day': 9995,
    early: 10995,
    first: 10895,
    second: 10894,
    third: 10884,
    late: 7884,
  })
})

test('a limit counts the expenses of its category for each month', () => {
  const food = { categoryId: 'food' }
  const { limitsLeft } = read([
    at('a', '2026-03-02', 5000, food),
    at('b', '2026-03-31T18:00', 6000, food),
    at('c', '2026-04-01', 1000, food),
    at('refund', '2026-03-03', 700, { ...food, kind: 'income' }),
    at('other', '2026-03-03', 700, { categoryId: 'constructor' }),
  ])
  // March leaves 9000 - 5000 = 4000, then 4000 - 6000 = -2000. April starts again at 9000. Income
  // doesn't give back any of the limit and has no entry.
  expect(record(limitsLeft)).toEqual({ a: 4000, b: -2000, c: 8000 })
})

test('each period begins with the closing balance of the one before, and invalid dates count as before all periods', () => {
  const rows = [
    at('1', '31/12/2025', 300),
    at('2', '2026-02-28 23:59', 70, { kind: 'income' }),
    at('3', '2026-03-31', 5, { categoryId: 'constructor' }),
    at('4', '2026-04-30', 1),
  ]
  // The 300 with the invalid date is part of every opening: February starts at 1000 - 300 = 700
  // and closes at 770, where March begins. May has no rows, so it stays at 764.
  const months = ['2026-02-01', '2026-03-01', '2026-04-01', '2026-05-01'].map((day) => {
    const month = periodRange('month', day)
    const opening = openingFor(rows, month, 1000)
    return [opening, opening + totals(within(rows, month)).net]
  })
  expect(months).toEqual([
    [700, 770],
    [770, 765],
    [765, 764],
    [764, 764],
  ])
  // 300 and 1 have no category and add up to 301; the income of 70 is left out. The id
  // 'constructor' would hit an inherited member if sums were kept in a plain object.
  expect([...categorySpend(rows)]).toEqual([
    [null, 301],
    ['constructor', 5],
  ])
})

test('transactions can be filtered and searched', () => {
  const rows = [
    at('coffee', '2026-03-01', 1250, { name: 'Coffee', categoryId: 'food' }),
    at('gift', '2026-03-05', 0, { kind: 'income' }),
    at('rent', '2026-03-31', 125000, { notes: 'Flat' }),
  ]
  const found = (filters: Partial<TransactionFilters>) =>
    rows
      .filter((row) => TRANSACTION_QUERY.matchesFilters(row, TRANSACTION_QUERY.readFilters(filters)))
      .map(({ id }) => id)
  expect(found({ categories: ['none'] })).toEqual(['gift', 'rent'])
  expect(found({ amount: { min: 1, max: 1250 } })).toEqual(['coffee'])
  // A bound of 0 is a real bound and not a missing one.
  expect(found({ amount: { max: 0 } })).toEqual(['gift'])
  expect(found({ dates: { from: '2026-03-05', to: '2026-03-31' } })).toEqual(['gift', 'rent'])
  // The kinds and the amount count, while the empty categories and dates don't.
  expect(
    TRANSACTION_QUERY.countFilters({ kinds: ['income'], categories: [], amount: { min: 0 }, dates: {} }),
  ).toBe(2)

  const searched = (text: string) =>
    rows.filter((row) => TRANSACTION_QUERY.matchesQuery(row, text)).map(({ id }) => id)
  // Search sees the amount as text in major units without grouping: 125000 is found by 1250 but
  // not by 1,250.
  expect(['12.5', '1250', 'flat', '1,250'].map(searched)).toEqual([['coffee'], ['rent'], ['rent'], []])
})

test('the example transactions are in the order of their creation times', () => {
  const rows = sampleTransactions('2026-03-02').map((row) => row.created_at)
  // toSorted returns a copy, so the original order is still there to compare with.
  expect(rows).toEqual(rows.toSorted())
})
