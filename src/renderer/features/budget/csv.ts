import { rowsToCsv, type CsvColumn } from '@/components/page/csv/columns'
import { choice, fixedDay, parsed, text } from '@/components/page/csv/kinds'
import { rowsFromCsv } from '@/components/page/csv/rowsFromCsv'
import { readTable } from '@/components/page/csv/table'
import type { FileRows } from '@/components/page/rows/rowFile'
import { plainNumber } from '@/lib/decimal'
import { amountText, exactText, parseAmount } from '@/lib/money'
import { emptyTransaction, KINDS, type Transaction } from './model'
import type { BudgetSettings } from './settings'

type CsvSettings = Pick<BudgetSettings, 'categories' | 'currency'>

const AMOUNT = ['Amount', 'value', 'sum'] as const
const TYPE = ['Type', 'kind', 'direction'] as const

const columnsOf = ({ categories, currency }: CsvSettings): readonly CsvColumn<Transaction>[] => [
  ['Date', 'date', fixedDay, 'when'],
  ['Name', 'name', text, 'description', 'merchant', 'title'],
  [TYPE[0], 'kind', choice('type', KINDS, 'expense'), ...TYPE.slice(1)],
  // Decimals are exported even if the currency does not show them, or an import would lose them.
  [
    AMOUNT[0],
    'amount',
    parsed('amount', parseAmount, 0, currency.decimals > 0 ? exactText : amountText),
    ...AMOUNT.slice(1),
  ],
  ['Currency', () => currency.code],
  ['Category', 'categoryId', choice('category', categories, null)],
  ['Notes', 'notes', text, 'note'],
]

export const transactionsToCsv = (transactions: readonly Transaction[], settings: CsvSettings) =>
  rowsToCsv(columnsOf(settings), transactions)

/**
 * Whether a file tells income from expenses only by the sign of the amount. Its meaning is not certain: banks put a
 * minus before expenses, but credit card companies put it before refunds. So all rows are imported as expenses, and the
 * user is told.
 */
function lacksTypes(file: string): boolean {
  const table = readTable(file)
  const signs = new Set(table.cells(AMOUNT).map((cell) => plainNumber(cell)?.startsWith('-')))
  return !table.has(TYPE) && signs.has(true) && signs.has(false)
}

export function transactionsFromCsv(file: string, settings: CsvSettings): FileRows<Transaction> {
  const rows = rowsFromCsv<Transaction>(file, {
    columns: columnsOf(settings),
    needsOneOf: ['Amount'],
    aim: 'import as a transaction',
    createRow: emptyTransaction,
    identityOf: ({ name, date }) => [name, date],
  })
  return lacksTypes(file)
    ? { ...rows, warnings: [...rows.warnings, 'Without a Type column, all are expenses.'] }
    : rows
}
