/*
 * Adds up the expenses by category and shows the result as a proportional bar and a legend with
 * amounts. Both are drawn from the same filtered array, so they agree in order and color.
 */
import { accentColor } from '@/components/ui/fields/ColorSwatches'
import { formatMoney, type Currency } from '@/lib/money'
import { EXPENSE_CATEGORIES, expenseCategory, spentOf, type TripExpense } from '../model'

interface ExpenseSharesProps {
  expenses: TripExpense[]
  currency: Currency
}

/** How much was spent in each category. */
export function ExpenseShares({ expenses, currency }: ExpenseSharesProps) {
  // Categories are compared by identity, so `expenseCategory` has to return the entry of
  // `EXPENSE_CATEGORIES` itself, not a copy. The sums become flex factors: 30 and 10 fill three
  // quarters and one quarter of the bar.
  const shares = EXPENSE_CATEGORIES.map((category) => ({
    ...category,
    spent: spentOf({ expenses: expenses.filter((each) => expenseCategory(each.category) === category) }),
  })).filter(({ spent }) => spent > 0)
  if (shares.length === 0) return null
  return (
    <div className="grid gap-2.5">
      <div aria-hidden className="flex h-1.5 gap-0.5 overflow-hidden rounded-pill">
        {shares.map(({ id, color, spent }) => (
          <span key={id} className="min-w-0.5" style={{ flex: spent, background: accentColor(color) }} />
        ))}
      </div>
      <ul className="flex flex-wrap gap-x-5 gap-y-1 text-small">
        {shares.map(({ id, label, color, spent }) => (
          <li key={id} className="flex items-center gap-2">
            <span className="size-2 rounded-pill" style={{ background: accentColor(color) }} />
            <span className="text-muted-foreground">{label}</span>
            <span className="font-medium tabular-nums">{formatMoney(spent, currency)}</span>
          </li>
        ))}
      </ul>
    </div>
  )
}
