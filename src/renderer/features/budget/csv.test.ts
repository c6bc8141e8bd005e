/*
 * Checks the CSV export and import of transactions: round trips, files with foreign headers, the
 * warning about signs, and files that are refused. The default settings supply the categories and,
 * except in one test, the currency.
 */
import { expect, test } from 'vitest'
import { todayISO } from '@/lib/dates'
import { CURRENCIES } from '@/lib/money'
import { transactionsFromCsv, transactionsToCsv } from './csv'
import { emptyTransaction, type Transaction } from './model'
import { DEFAULT_SETTINGS } from './settings'

const read = (...lines: string[]) => transactionsFromCsv(lines.join('\n'), DEFAULT_SETTINGS).mergeInto([])
/**
 * Leaves out the id and the creation time, which the file doesn't carry and an import creates
 * anew.
 */
const content = ({ date, name, kind, amount, categoryId, notes }: Transaction) => ({
  date,
  name,
  kind,
  amount,
  categoryId,
  notes,
})

test('importing an exported file restores the transactions', () => {
  // The comma, quotes and line break need CSV quoting, and 'soon' must survive although it is no
  // date.
  const rows = [
    emptyTransaction({ name: 'Tea, "green"', amount: 1205, categoryId: 'food', notes: 'Two\nlines' }),
    emptyTransaction({ kind: 'income', date: 'soon', amount: Number.MAX_SAFE_INTEGER }),
  ]
  const text = transactionsToCsv(rows, DEFAULT_SETTINGS)
  expect(text).toContain(',Expense,12.05,USD,Food & groceries,')
  expect(read(text).map(content)).toEqual(rows.map(content))
})

test('typed decimals are exported even if the currency has none', () => {
  const currency = CURRENCIES.find(({ code }) => code === 'JPY') ?? DEFAULT_SETTINGS.currency
  // 1200 is written as 12, while 1250 has to keep its fraction to come back as 1250.
  const rows = [1200, 1250].map((amount) => emptyTransaction({ amount }))
  const text = transactionsToCsv(rows, { ...DEFAULT_SETTINGS, currency })
  expect(text).toContain(',12,JPY,')
  expect(read(text).map(content)).toEqual(rows.map(content))
})

test('files of other programs are read as far as possible', () => {
  const rows = read(
    'When,Merchant,Amount (EUR),Direction,Category',
    '2026-03-31 14:05,Shop,-12.50,Debit,FOOD',
    '31.03.2026,Work,"€1,234.56",income,Unknown',
    ',,1.2.3,,',
    ',Kiosk,,,',
  )
  // -12.50 loses its sign and becomes 1250, and FOOD matches regardless of case. Values that can't
  // be read fall back: Debit to an expense, Unknown to no category, 1.2.3 to 0 and a missing date
  // to today.
  expect(
    rows.map(({ date, name, kind, amount, categoryId }) => [date, name, kind, amount, categoryId]),
  ).toEqual([
    ['2026-03-31', 'Shop', 'expense', 1250, 'food'],
    ['2026-03-31', 'Work', 'income', 123456, null],
    [todayISO(), '', 'expense', 0, null],
    [todayISO(), 'Kiosk', 'expense', 0, null],
  ])
})

test('the user is told that all rows become expenses if a file marks income only by its sign', () => {
  const warningsOf = (text: string) => transactionsFromCsv(text, DEFAULT_SETTINGS).warnings
  // Only mixed signs without a Type column cause the warning. Below, -5 and -7 share a sign, and
  // the other file has the column.
  expect(warningsOf('Amount\n-5\n"4.760,00"')).toEqual(['Without a Type column, all are expenses.'])
  expect([...warningsOf('Amount\n-5\n-7'), ...warningsOf('Amount,Type\n-5,expense\n7,income')]).toEqual([])
})

test.each([
  ['Amount\n\n', 'That file has no rows in it.'],
  // All imported transactions would have an amount of 0.
  [
    'Name,Total amount\nTea,5',
    'That file has no Amount column, so there is nothing to import as a transaction.',
  ],
])('%j is refused with a reason', (text, reason) => {
  expect(() => read(text)).toThrow(reason)
})
