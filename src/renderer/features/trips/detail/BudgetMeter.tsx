/*
 * Shows what was spent beside an editable budget, with a bar below it once a budget is set. An
 * edited budget goes straight to `onPatch`, which stores an amount of 0 as null, so a trip never
 * gets a budget of zero from here.
 */
import { MoneyInput } from '@/components/ui/fields/MoneyInput'
import { cx } from '@/lib/cx'
import { formatMoney, type Currency, type Minor } from '@/lib/money'
import type { Trip } from '../model'
import type { PatchTrip } from './section'

interface BudgetMeterProps {
  trip: Trip
  spent: Minor
  currency: Currency
  onPatch: PatchTrip
}

/** What a trip has cost so far, compared with its budget. */
export function BudgetMeter({ trip, spent, currency, onPatch }: BudgetMeterProps) {
  // No budget counts as 0, which hides the bar and so keeps its width from being divided by zero.
  const budget = trip.budget ?? 0
  // Spending exactly the budget is not over it. With a budget of 500, 500 spent fills the bar in
  // the normal colour, while 600 turns it to the danger colour and the width stays capped at 100%.
  const over = budget > 0 && spent > budget
  return (
    <div>
      <div className="flex items-center gap-1.5 text-small text-soft-foreground">
        Spent
        <span
          className={cx('font-display text-card tabular-nums', over ? 'text-danger-text' : 'text-foreground')}
        >
          {formatMoney(spent, currency)}
        </span>
        of
        <MoneyInput
          aria-label="Trip budget"
          placeholder="Set a budget"
          value={trip.budget}
          currency={currency}
          onChange={(amount) => onPatch({ budget: amount || null }, 'set budget')}
          className="gap-px has-placeholder-shown:gap-1.5 [&_input]:field-sizing-content [&_input]:h-7 [&_input]:w-auto [&_input]:min-w-8 [&_input]:border-transparent [&_input]:bg-transparent [&_input]:px-0 [&_input]:font-display [&_input]:text-body [&_input]:hover:bg-fill-2"
        />
      </div>
      {budget > 0 && (
        <div aria-hidden className="mt-2 h-1 overflow-hidden rounded-pill bg-fill-3">
          <div
            className={cx(
              'h-full rounded-pill transition-[width] duration-300',
              over ? 'bg-danger' : 'bg-primary',
            )}
            style={{ width: `${Math.min(1, spent / budget) * 100}%` }}
          />
        </div>
      )}
    </div>
  )
}
