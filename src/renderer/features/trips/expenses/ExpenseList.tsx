/*
 * Shows the expenses of a trip as rows in order of day, followed by a total. Edits do not change
 * the list here: a new name or a removal goes to the parent by expense id, and the changed
 * expenses come back as props. Rows and total share one grid definition, so their columns stay
 * aligned in both the narrow and the wide layout.
 */
import { Pill } from '@/components/ui/Pill'
import { ascending } from '@/components/table/toolbar/sorting'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { formatMoney, type Currency } from '@/lib/money'
import { RemoveButton } from '../detail/RemoveButton'
import { TripTextField } from '../detail/TripTextField'
import { expenseCategory, spentOf, type TripExpense } from '../model'
import { BudgetMark } from './BudgetMark'

interface ExpenseListProps {
  expenses: TripExpense[]
  currency: Currency
  onRename: (id: string, name: string) => void
  onRemove: (id: string) => void
}

/**
 * Used with `toSorted`, which returns a new array, so the stored order of the trip's expenses is
 * not touched by sorting for display.
 */
const byDay = ascending<TripExpense>(({ date }) => date)

/** In a narrow list an expense takes two lines, with its name and amount in the first. */
const LINE =
  'grid grid-cols-[minmax(0,1fr)_auto_1.25rem_1.5rem] items-center gap-x-2 @xl:grid-cols-[minmax(0,1fr)_8.5rem_7rem_6.5rem_1.25rem_1.5rem]'

export function ExpenseList({ expenses, currency, onRename, onRemove }: ExpenseListProps) {
  return (
    <ul className="divide-y divide-border border-t border-border">
      {expenses.toSorted(byDay).map((expense) => {
        const { id, name, amount, date } = expense
        const category = expenseCategory(expense.category)
        // Six cells share four columns in a narrow list. There the separate date is hidden, and
        // the category cell is ordered last across the full width with its own copy of the date,
        // which leaves name, amount, mark and button for the first line.
        return (
          <li
            key={id}
            className={cx(
              LINE,
              'group relative isolate py-1.5 before:absolute before:-inset-x-5 before:inset-y-0 before:-z-1 before:transition-colors hover:before:bg-fill-2',
            )}
          >
            <TripTextField
              part={id}
              aria-label="Expense"
              value={name}
              onCommit={(next) => onRename(id, next)}
              className="font-medium"
            />
            <span className="flex min-w-0 @max-xl:order-1 @max-xl:col-span-full @max-xl:gap-2.5">
              <Pill color={category.color}>{category.label}</Pill>
              <span className="text-small/6 text-muted-foreground @xl:hidden">{formatDayDate(date)}</span>
            </span>
            <span className="text-small text-muted-foreground @max-xl:hidden">{formatDayDate(date)}</span>
            <span className="text-right font-medium tabular-nums">{formatMoney(amount, currency)}</span>
            <span className="text-soft-foreground">
              <BudgetMark {...expense} />
            </span>
            <RemoveButton label="Remove expense" onClick={() => onRemove(id)} />
          </li>
        )
      })}
      <li className={cx(LINE, 'border-border-strong pt-3 text-card')}>
        Total
        <span className="text-right tabular-nums @xl:col-start-4">
          {formatMoney(spentOf({ expenses }), currency)}
        </span>
      </li>
    </ul>
  )
}
