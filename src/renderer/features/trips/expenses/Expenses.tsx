import { Check } from 'lucide-react'
import { Button } from '@/components/ui/Button'
import type { TripSectionProps } from '../detail/section'
import type { Trip, TripExpense } from '../model'
import { bookExpense, unbookExpense } from './bookings'
import { ExpenseForm } from './ExpenseForm'
import { ExpenseList } from './ExpenseList'
import { ExpenseShares } from './ExpenseShares'

/** What a trip cost, and the budget page that has it as well. */
export function Expenses({ trip, pageId, settings, onPatch, onError, onOpenSettings }: TripSectionProps) {
  const { currency } = settings
  const isLinked = settings.budgetLink && settings.budgetPageId !== null
  const placeOf = (expenseId: string) => ({ pageId, tripId: trip.id, expenseId })

  const change = (edit: (expenses: TripExpense[]) => TripExpense[], label: string, after: () => void) =>
    onPatch(({ expenses }: Trip) => ({ expenses: edit(expenses) }), label, after)

  const book = (id: string) => {
    if (!isLinked) return
    bookExpense(placeOf(id), settings).catch(() =>
      onError('Saved here, but could not send it to the Budget page. Edit it to try again.'),
    )
  }
  const add = (expense: TripExpense) =>
    change(
      (expenses) => [...expenses, expense],
      'add expense',
      () => book(expense.id),
    )
  const rename = (id: string, name: string) =>
    change(
      (expenses) => expenses.map((each) => (each.id === id ? { ...each, name } : each)),
      'edit expense',
      () => book(id),
    )
  const remove = (expense: TripExpense) =>
    change(
      (expenses) => expenses.filter(({ id }) => id !== expense.id),
      'remove expense',
      () => {
        unbookExpense(placeOf(expense.id), expense).catch(() =>
          onError('Could not remove it from the Budget page.'),
        )
      },
    )

  return (
    <div className="@container grid gap-4 rounded-card border border-border bg-card p-5 shadow-card">
      <ExpenseForm currency={currency} onAdd={add} />
      {isLinked ? (
        <p className="flex gap-2 text-small text-muted-foreground">
          <Check className="mt-0.5 size-3.5 shrink-0 text-success-text" />
          Each expense is also added to your Budget page as Travel, with “{trip.title || 'this trip'}” at the
          end of its note.
        </p>
      ) : (
        <p className="text-small text-muted-foreground">
          Want these in your budget too?{' '}
          {onOpenSettings ? (
            <Button variant="link" className="h-auto p-0" onClick={() => onOpenSettings('money')}>
              Send them to a Budget page
            </Button>
          ) : (
            'Turn on “Send to a Budget page” in this page’s settings.'
          )}
        </p>
      )}
      <ExpenseShares expenses={trip.expenses} currency={currency} />
      {trip.expenses.length === 0 ? (
        <p className="text-muted-foreground">Nothing spent yet.</p>
      ) : (
        <ExpenseList expenses={trip.expenses} currency={currency} onRename={rename} onRemove={remove} />
      )}
    </div>
  )
}
