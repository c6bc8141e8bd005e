/*
 * Shows the limits of one month as a collapsible card, with a meter for each category that has a
 * limit. `isBudgeted` splits the categories: one group feeds the meters and the number in the
 * heading, the other the popover that adds a limit. The parent holds the open state and has to
 * change `open` when `onToggle` is called.
 */
import { ChevronDown } from 'lucide-react'
import { Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import type { Currency, Minor } from '@/lib/money'
import type { Spending } from '../model'
import { isBudgeted, type BudgetCategory } from '../settings'
import { AddLimitPopover } from './AddLimitPopover'
import { LimitMeter } from './LimitMeter'

interface LimitMetersProps {
  /**
   * Categories with and without a limit. Both groups keep this order.
   */
  categories: readonly BudgetCategory[]
  /** The expenses of one calendar month. */
  spending: Spending
  currency: Currency
  open: boolean
  onToggle: () => void
  /**
   * Reaches only the meters. The count of exceeded limits in the heading is red either way.
   */
  highlight: boolean
  /** Names the month of the limits if the page shows another period. */
  note?: string | undefined
  /** Without this callback, no limit can be added here. */
  onSetLimit?: ((categoryId: string, limit: Minor) => void) | undefined
}

export function LimitMeters(props: LimitMetersProps) {
  const { categories, spending, currency, open, onToggle, highlight, note, onSetLimit } = props
  const budgeted = categories.filter(isBudgeted)
  const others = categories.filter((category) => !isBudgeted(category))
  // Without a callback or a category that lacks a limit, there is no plus button. If nothing is
  // budgeted either, the whole card disappears.
  const canAdd = onSetLimit !== undefined && others.length > 0
  if (budgeted.length === 0 && !canAdd) return null

  // A category without an entry in the map counts as 0 spent.
  const spentOn = ({ id }: BudgetCategory) => spending.get(id) ?? 0
  // Uses the same strict comparison as `LimitMeter`, so the number in the heading agrees with the
  // meters that say "over". A category that is exactly at its limit is not counted. The number is
  // needed even while the card is closed, as the heading stays visible.
  const over = budgeted.filter((category) => spentOn(category) > category.limit).length
  return (
    <section
      aria-label="Limits"
      className="@container rounded-card border border-border bg-card px-5 py-3.5 shadow-card"
    >
      <div className="flex items-center gap-2">
        <button
          type="button"
          aria-expanded={open}
          onClick={onToggle}
          className="-ml-1 flex h-7 min-w-0 items-center gap-2 rounded-menu px-1 text-small focus-ring"
        >
          <ChevronDown className={cx('size-4 shrink-0 transition-transform', !open && '-rotate-90')} />
          <span className="font-display text-card">Limits</span>
          {over > 0 ? (
            <span className="shrink-0 rounded-pill bg-danger/13 px-2 py-0.5 text-label font-medium text-danger-text">
              {over} over
            </span>
          ) : (
            <span className="text-muted-foreground">{budgeted.length}</span>
          )}
          {note && <span className="truncate text-muted-foreground">{note}</span>}
        </button>
        {canAdd && <AddLimitPopover categories={others} currency={currency} onSetLimit={onSetLimit} />}
      </div>
      {open && budgeted.length > 0 && (
        <div className="mt-1.5 grid gap-x-8 gap-y-2.5 @3xl:grid-cols-2">
          {budgeted.map((category) => (
            <LimitMeter
              key={category.id}
              label={
                <Pill color={category.color} className="max-w-40 shrink-0">
                  {category.label}
                </Pill>
              }
              spent={spentOn(category)}
              limit={category.limit}
              currency={currency}
              highlight={highlight}
            />
          ))}
        </div>
      )}
    </section>
  )
}
