import { labelOf, matchOption, parseCsvObjects, toCsv, type CsvValue } from '@/components/page/csv'
import { asDateOnly, todayISO } from '@/lib/dates'
import { amountText, exactText, parseAmount } from '@/lib/money'
import { emptyTransaction, kindMeta, KINDS, type Transaction } from './model'
import type { BudgetSettings } from './settings'

type Money = Pick<BudgetSettings, 'categories' | 'currency'>

/** What each column of a transactions file holds. */
const TRANSACTION_COLUMNS: readonly (readonly [
  header: string,
  write: (transaction: Transaction, page: Money) => CsvValue,
])[] = [
  ['Date', ({ date }) => date],
  ['Name', ({ name }) => name],
  ['Type', ({ kind }) => labelOf(kind, KINDS)],
  // Decimals that the currency does not show are written all the same, or an import would lose them.
  ['Amount', ({ amount }, { currency }) => (currency.decimals > 0 ? exactText : amountText)(amount)],
  ['Currency', (_transaction, { currency }) => currency.code],
  ['Category', ({ categoryId }, { categories }) => labelOf(categoryId, categories)],
  ['Notes', ({ notes }) => notes],
]

export function transactionsToCsv(transactions: readonly Transaction[], page: Money): string {
  return toCsv(
    TRANSACTION_COLUMNS.map(([header]) => header),
    transactions.map((transaction) => TRANSACTION_COLUMNS.map(([, write]) => write(transaction, page))),
  )
}

/** Throws with a message for the user when the file holds no transactions. */
export function transactionsFromCsv(text: string, { categories }: Pick<Money, 'categories'>): Transaction[] {
  const { rows, has, lookup } = parseCsvObjects(text)
  if (rows.length === 0) throw new Error('That file has no rows in it.')
  if (!has('amount', 'value', 'sum'))
    throw new Error('That file has no Amount column, so there is nothing to import as a transaction.')

  return rows.map((row) => {
    const read = (...names: string[]) => lookup(row, ...names)
    const date = read('date', 'when')
    return emptyTransaction({
      // Of a moment only the day counts; what is none stays for the user to see and correct.
      date: asDateOnly(date) ?? (date || todayISO()),
      name: read('name', 'description', 'merchant', 'title'),
      kind: kindMeta(matchOption(read('type', 'kind', 'direction'), KINDS)).id,
      amount: parseAmount(read('amount', 'value', 'sum')) ?? 0,
      categoryId: matchOption(read('category'), categories),
      notes: read('notes', 'note'),
    })
  })
}
