/*
 * Puts together the expenses section: the form, a hint about the Budget page, the shares by
 * category and the list. Each edit from the form or the list becomes a patch of the trip through
 * `onPatch`. Nothing is sent to the Budget page from here; the settings are read only to choose
 * the hint.
 */
import { Check } from 'lucide-react'
import { Button } from '@/components/ui/Button'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { TripSectionProps } from '../detail/section'
import { SectionCard } from '../detail/SectionCard'
import { withChanged, without, type TripExpense } from '../model'
import { ExpenseForm } from './ExpenseForm'
import { ExpenseList } from './ExpenseList'
import { ExpenseShares } from './ExpenseShares'

/** The expenses of a trip, with a hint about sending them to a Budget page. */
export function Expenses({ trip, settings, onPatch, onOpenSettings }: TripSectionProps) {
  const { currency } = settings
  const { resolvePage } = useSpaces()
  // The setting can still be on after its Budget page was deleted, so the page must also resolve
  // before the hint says that expenses are sent there.
  const isLinked = settings.budgetLink && resolvePage(settings.budgetPageId ?? '') !== undefined

  // The edit is applied to the expenses that `onPatch` hands over, not to those of this render.
  // Edits therefore have to be functions of the list they receive, as appending `[...expenses,
  // expense]` is.
  const change = (edit: (expenses: TripExpense[]) => TripExpense[], label: string) =>
    onPatch(({ expenses }) => ({ expenses: edit(expenses) }), label)

  return (
    <SectionCard>
      <div className="@container grid gap-4">
        <ExpenseForm
          currency={currency}
          onAdd={(expense) => change((expenses) => [...expenses, expense], 'add expense')}
        />
        {isLinked ? (
          <p className="flex gap-2 text-small text-muted-foreground">
            <Check className="mt-0.5 size-3.5 shrink-0 text-success-text" />
            Each expense is also added to your Budget page as Travel, with “{trip.title || 'this trip'}” at
            the end of its note.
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
          <ExpenseList
            expenses={trip.expenses}
            currency={currency}
            onRename={(id, name) => change((expenses) => withChanged(expenses, id, { name }), 'edit expense')}
            onRemove={(id) => change((expenses) => without(expenses, id), 'remove expense')}
          />
        )}
      </div>
    </SectionCard>
  )
}
