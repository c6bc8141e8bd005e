import { anyOf, rowQuery, type Condition } from '@/components/table/toolbar/rowQuery'
import { ascending, byName, missingLast } from '@/components/table/toolbar/sorting'
import { asDateOnly, todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { amountText, type Minor } from '@/lib/money'
import { inSpan, type PeriodSpan } from '@/lib/periods'
import type { PropertyValues } from '@/workspace/records/types'

export type TransactionKind = 'expense' | 'income'

export interface Transaction {
  id: string
  kind: TransactionKind
  name: string
  /** A date without a time. An imported file may contain an invalid one, which counts as before all others. */
  date: string
  /** Never negative: `kind` tells income from expenses. */
  amount: Minor
  categoryId: string | null
  notes: string
  createdAt: string
  properties: PropertyValues
  isSample?: boolean | undefined
}

export function emptyTransaction(overrides: Partial<Transaction> = {}): Transaction {
  return {
    id: randomId('tmp-'),
    kind: 'expense',
    name: '',
    date: todayISO(),
    amount: 0,
    categoryId: null,
    notes: '',
    createdAt: new Date().toISOString(),
    properties: {},
    ...overrides,
  }
}

/** Returns a new transaction with the same content. */
export function duplicateOf(transaction: Transaction): Transaction {
  const { id, createdAt, isSample } = emptyTransaction()
  return { ...transaction, id, createdAt, isSample }
}

// Kinds

interface Kind {
  id: TransactionKind
  label: string
  color: string
}

const EXPENSE: Kind = { id: 'expense', label: 'Expense', color: 'red' }
const INCOME: Kind = { id: 'income', label: 'Income', color: 'green' }
export const KINDS: readonly Kind[] = [EXPENSE, INCOME]

/** Any other kind than income counts as an expense. */
export const kindMeta = (id: string | null | undefined): Kind => (id === INCOME.id ? INCOME : EXPENSE)
export const isIncome = ({ kind }: Pick<Transaction, 'kind'>) => kind === INCOME.id
export const otherKind = (transaction: Transaction): Kind => (isIncome(transaction) ? EXPENSE : INCOME)

const signedAmount = (transaction: Transaction): Minor =>
  isIncome(transaction) ? transaction.amount : 0 - transaction.amount

// Days

/** Caches parsed dates: thousands of transactions share a few dates, and every sum needs them. */
const dayCache = new Map<string, string>()

/** Returns the day of a transaction. It is empty if the date is invalid, and so before all others. */
export function dayOf({ date }: Pick<Transaction, 'date'>): string {
  const known = dayCache.get(date)
  if (known !== undefined) return known
  const day = asDateOnly(date) ?? ''
  dayCache.set(date, day)
  return day
}

export const monthOf = (transaction: Pick<Transaction, 'date'>) => dayOf(transaction).slice(0, 7)

export const within = (transactions: readonly Transaction[], span: PeriodSpan): readonly Transaction[] =>
  span.start === null ? transactions : transactions.filter((each) => inSpan(dayOf(each), span))

// Sums

export interface LedgerTotals {
  income: Minor
  expense: Minor
  net: Minor
}

export function totals(transactions: readonly Transaction[]): LedgerTotals {
  let [income, expense] = [0, 0]
  for (const each of transactions) {
    if (isIncome(each)) income += each.amount
    else expense += each.amount
  }
  return { income, expense, net: income - expense }
}

/** Returns the balance at the start of a period. */
export function openingFor(
  transactions: readonly Transaction[],
  { start }: PeriodSpan,
  openingBalance: Minor,
): Minor {
  if (start === null) return openingBalance
  return openingBalance + totals(transactions.filter((each) => dayOf(each) < start)).net
}

/** The expenses of each category. Null stands for expenses without one. */
export type Spending = ReadonlyMap<string | null, Minor>

export function categorySpend(transactions: readonly Transaction[]): Spending {
  const spending = new Map<string | null, Minor>()
  for (const each of transactions) {
    if (!isIncome(each)) spending.set(each.categoryId, (spending.get(each.categoryId) ?? 0) + each.amount)
  }
  return spending
}

/** Returns everything that was spent on the category of an expense in the same month. */
export const monthSpendOf = (transaction: Transaction, all: readonly Transaction[]): Minor =>
  isIncome(transaction)
    ? 0
    : (categorySpend(all.filter((each) => monthOf(each) === monthOf(transaction))).get(
        transaction.categoryId,
      ) ?? 0)

/** The state after each transaction, by its id. */
export interface Ledger {
  /** The balance of the account. */
  balances: ReadonlyMap<string, Minor>
  /** What is left of the category's monthly limit. Transactions that don't count against a limit are missing. */
  limitsLeft: ReadonlyMap<string, Minor>
}

const byEntry = ascending<Transaction>(({ createdAt }) => createdAt)

/**
 * Processes all transactions of a page by date, then by time of creation. The sort and the filters of the table don't
 * matter.
 */
export function readLedger(
  transactions: readonly Transaction[],
  openingBalance: Minor,
  limitOf: (categoryId: string | null) => Minor,
): Ledger {
  const days = new Map<string, Transaction[]>()
  for (const transaction of transactions) {
    const day = dayOf(transaction)
    const known = days.get(day)
    if (known) known.push(transaction)
    else days.set(day, [transaction])
  }

  const balances = new Map<string, Minor>()
  const limitsLeft = new Map<string, Minor>()
  let balance = openingBalance
  let month = ''
  let spent = new Map<string | null, Minor>()
  // Sorting the days first, and then each of them, is much faster than sorting thousands of transactions at once.
  for (const day of [...days.keys()].sort()) {
    if (day.slice(0, 7) !== month) {
      month = day.slice(0, 7)
      spent = new Map()
    }
    for (const transaction of (days.get(day) ?? []).sort(byEntry)) {
      const { id, amount, categoryId } = transaction
      balance += signedAmount(transaction)
      balances.set(id, balance)
      const limit = isIncome(transaction) ? 0 : limitOf(categoryId)
      if (limit === 0) continue
      const sum = (spent.get(categoryId) ?? 0) + amount
      spent.set(categoryId, sum)
      limitsLeft.set(id, limit - sum)
    }
  }
  return { balances, limitsLeft }
}

// Search, filters and sorts

/** Both ends are inclusive, and either may be missing. */
export interface AmountBounds {
  min?: Minor | null
  max?: Minor | null
}

export interface DayBounds {
  from?: string | null
  to?: string | null
}

export interface TransactionFilters {
  kinds: readonly string[]
  categories: readonly string[]
  amount: AmountBounds
  dates: DayBounds
}

/** Represents transactions without a category in a list of category ids. */
export const UNCATEGORISED = 'none'

/** Returns a filter for values between two bounds, which are stored under these names. Either may be missing. */
function range<Bounds extends object>(
  label: string,
  names: readonly [from: keyof Bounds & string, to: keyof Bounds & string],
  isBound: (value: unknown) => boolean,
  read: (transaction: Transaction) => string | number,
): Condition<Transaction, Bounds> {
  const isValidBound = ([name, bound]: [string, unknown]) =>
    names.some((each) => each === name) && isBound(bound)
  return {
    label,
    empty: {} as Bounds,
    read: (stored) => Object.fromEntries(Object.entries(stored ?? {}).filter(isValidBound)) as Bounds,
    count: (bounds) => Number(names.some((name) => isBound(bounds[name]))),
    passes(transaction, bounds) {
      const value = read(transaction)
      const [from, to] = names
      const bound = (name: keyof Bounds) => (bounds[name] ?? value) as string | number
      return bound(from) <= value && value <= bound(to)
    },
  }
}

export const TRANSACTION_QUERY = rowQuery<Transaction, TransactionFilters>({
  texts: ({ name, notes, amount }) => [name, notes, amountText(amount)],
  filters: {
    kinds: anyOf('Type', KINDS, ({ kind }) => [kindMeta(kind).id]),
    categories: anyOf(
      'Category',
      (categories) => [...categories, { id: UNCATEGORISED, label: 'Uncategorised', color: 'grey' }],
      ({ categoryId }) => [categoryId ?? UNCATEGORISED],
    ),
    amount: range<AmountBounds>('Amount', ['min', 'max'], Number.isSafeInteger, ({ amount }) => amount),
    dates: range<DayBounds>('Date', ['from', 'to'], (day) => typeof day === 'string' && day !== '', dayOf),
  },
  sorts: {
    date: { label: 'Date', compare: ascending(dayOf) },
    amount: { label: 'Amount', compare: ascending(({ amount }) => amount) },
    name: { label: 'Name', compare: missingLast(({ name }) => name, byName) },
    kind: { label: 'Type', compare: ascending(({ kind }) => kindMeta(kind).id) },
    category: { label: 'Category', compare: missingLast(({ categoryId }) => categoryId, byName) },
  },
  defaultSorts: [{ field: 'date', dir: 'asc' }],
})
