import type { Minor } from '@/lib/money'
import { periodRange, previousRange, type Period } from '@/lib/periods'
import { categorySpend, openingFor, totals, within, type Spending, type Transaction } from '../model'
import { categoryMeta, isBudgeted, type BudgetCategory, type BudgetSettings } from '../settings'
import { cumulativeSeries, type SeriesPoint } from './series'

export interface CategoryStat extends BudgetCategory {
  spent: Minor
  /** The difference from the previous period. */
  delta: Minor
}

export interface Overspend extends BudgetCategory {
  by: Minor
}

export interface Statistics {
  opening: Minor
  closing: Minor
  /** The sum of all expenses. */
  total: Minor
  /** The category with the most expenses comes first. */
  categories: readonly CategoryStat[]
  /** The most exceeded limit comes first. Empty unless the period is a day or a month. */
  over: readonly Overspend[]
  series: readonly SeriesPoint[]
}

const overspent = (categories: readonly BudgetCategory[], spending: Spending): Overspend[] =>
  categories
    .filter(isBudgeted)
    .map((category) => ({ ...category, by: (spending.get(category.id) ?? 0) - category.limit }))
    .filter(({ by }) => by > 0)
    .sort((a, b) => b.by - a.by)

/**
 * Returns all categories with a limit or with expenses. Expenses without a category come after others of the same
 * amount.
 */
function rank(categories: readonly BudgetCategory[], spending: Spending, before: Spending): CategoryStat[] {
  const ids = new Set<string | null>([
    ...categories.filter(isBudgeted).map(({ id }) => id),
    ...[...spending.keys()].filter((id) => id !== null),
  ])
  if (spending.has(null)) ids.add(null)
  return [...ids]
    .map((id) => {
      const spent = spending.get(id) ?? 0
      return { ...categoryMeta(categories, id), spent, delta: spent - (before.get(id) ?? 0) }
    })
    .sort((a, b) => b.spent - a.spent)
}

export function readStatistics(
  all: readonly Transaction[],
  { categories, openingBalance }: Pick<BudgetSettings, 'categories' | 'openingBalance'>,
  period: Period,
  anchor: string,
): Statistics {
  const span = periodRange(period, anchor)
  const inPeriod = within(all, span)
  const { expense, net } = totals(inPeriod)
  const opening = openingFor(all, span, openingBalance ?? 0)
  const before = period === 'all' ? [] : within(all, previousRange(period, anchor))
  const limited = period === 'day' || period === 'month'
  return {
    opening,
    closing: opening + net,
    total: expense,
    categories: rank(categories, categorySpend(inPeriod), categorySpend(before)),
    over: limited ? overspent(categories, categorySpend(within(all, periodRange('month', anchor)))) : [],
    series: cumulativeSeries(inPeriod, period, anchor),
  }
}
