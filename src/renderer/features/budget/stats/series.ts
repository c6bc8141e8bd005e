import { addMonths, daysFrom, formatDate, formatDayDate, todayISO } from '@/lib/dates'
import type { Minor } from '@/lib/money'
import { periodRange, type Period } from '@/lib/periods'
import { dayOf, isIncome, monthOf, type Transaction } from '../model'

/** A step on the time axis, with the totals from the start of the period to the end of the step. */
export interface SeriesPoint {
  /** A day or a month. */
  key: string
  /** Shown below the axis. */
  label: string
  full: string
  income: Minor
  expense: Minor
  /** The amounts of this step alone. */
  ownIncome: Minor
  ownExpense: Minor
}

type Bucket = Pick<SeriesPoint, 'key' | 'label' | 'full'>

const monthBucket = (key: string, pattern: string): Bucket => ({
  key,
  label: formatDate(`${key}-01`, pattern),
  full: formatDate(`${key}-01`, 'MMMM yyyy'),
})

function monthsFrom(first: string, last: string): string[] {
  const months = [first]
  for (let month = first; month < last; months.push(month)) month = addMonths(`${month}-01`, 1).slice(0, 7)
  return months
}

function bucketsFor(transactions: readonly Transaction[], period: Period, anchor: string): Bucket[] {
  const { start, end } = periodRange(period, anchor)
  if (start === null || end === null) {
    if (transactions.length === 0) return []
    const months = transactions.map(monthOf).filter(Boolean)
    if (months.length === 0) months.push(todayISO().slice(0, 7))
    const [first, last] = months.reduce(
      ([low, high], month) => [month < low ? month : low, month > high ? month : high],
      [months[0] ?? '', months[0] ?? ''],
    )
    return monthsFrom(first, last).map((month) => monthBucket(month, 'MMM yy'))
  }
  if (period === 'year')
    return monthsFrom(start.slice(0, 7), end.slice(0, 7)).map((month) => monthBucket(month, 'MMM'))
  return daysFrom(start, Number(end.slice(8))).map((key) => ({
    key,
    label: String(Number(key.slice(8))),
    full: formatDayDate(key),
  }))
}

/** Returns the running totals of a period. A single day has none. */
export function cumulativeSeries(
  transactions: readonly Transaction[],
  period: Period,
  anchor: string,
): SeriesPoint[] {
  if (period === 'day') return []
  const buckets = bucketsFor(transactions, period, anchor)
  const own = new Map(buckets.map(({ key }) => [key, { income: 0, expense: 0 }]))
  for (const transaction of transactions) {
    const key = period === 'month' ? dayOf(transaction) : monthOf(transaction)
    // Transactions without a valid date count for the first step.
    const sums = own.get(key || (buckets[0]?.key ?? ''))
    if (sums) sums[isIncome(transaction) ? 'income' : 'expense'] += transaction.amount
  }
  let [income, expense] = [0, 0]
  return buckets.map((bucket) => {
    const { income: ownIncome = 0, expense: ownExpense = 0 } = own.get(bucket.key) ?? {}
    income += ownIncome
    expense += ownExpense
    return { ...bucket, income, expense, ownIncome, ownExpense }
  })
}
