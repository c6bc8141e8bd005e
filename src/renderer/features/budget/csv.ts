import { rowsToCsv, type CsvColumn } from '@/components/page/csv/columns'
import { choice, fixedDay, parsed, text } from '@/components/page/csv/kinds'
import { rowsFromCsv } from '@/components/page/csv/rowsFromCsv'
import { amountText, exactText, parseAmount } from '@/lib/money'
import { emptyTransaction, KINDS, type Transaction } from './model'
import type { BudgetSettings } from './settings'

type Money = Pick<BudgetSettings, 'categories' | 'currency'>

const columnsOf = ({ categories, currency }: Money): readonly CsvColumn<Transaction>[] => [
  ['Date', 'date', fixedDay, 'when'],
  ['Name', 'name', text, 'description', 'merchant', 'title'],
  ['Type', 'kind', choice('type', KINDS, 'expense'), 'kind', 'direction'],
  // Decimals that the currency does not show are written all the same, or an import would lose them.
  [
    'Amount',
    'amount',
    parsed('amount', parseAmount, 0, currency.decimals > 0 ? exactText : amountText),
    'value',
    'sum',
  ],
  ['Currency', () => currency.code],
  ['Category', 'categoryId', choice('category', categories, null)],
  ['Notes', 'notes', text, 'note'],
]

export const transactionsToCsv = (transactions: readonly Transaction[], page: Money) =>
  rowsToCsv(columnsOf(page), transactions)

export const transactionsFromCsv = (file: string, page: Money) =>
  rowsFromCsv<Transaction>(file, {
    columns: columnsOf(page),
    needs: ['Amount'],
    aim: 'import as a transaction',
    make: emptyTransaction,
    mark: ({ name, date }) => JSON.stringify([name, date]),
  })
