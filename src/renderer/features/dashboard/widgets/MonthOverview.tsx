/*
 * Works out how far the category limits of a month are used up and shows this below the month's
 * income and expenses. `limitMeters` is separate from the component because the caller also needs
 * its ratios to count the exceeded limits. The component takes the finished meters and keeps their
 * order, so sorting happens in one place.
 */
import { ArrowDownLeft, ArrowUpRight } from 'lucide-react'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { totals, type Spending, type Transaction } from '@/features/budget/model'
import { isBudgeted, type BudgetCategory } from '@/features/budget/settings'
import { cx } from '@/lib/cx'
import { formatMoney, type Currency, type Minor } from '@/lib/money'
import { asPercent } from '@/lib/percent'
import { WidgetList } from '../card/WidgetList'
import { WidgetNote } from '../card/WidgetNote'

interface LimitMeter {
  id: string
  label: string
  /**
   * In the same unit as `limit`, so that the ratio is a plain number and both can be formatted
   * with the same currency.
   */
  spent: Minor
  limit: Minor
  /** Above 1 if the limit is exceeded. */
  ratio: number
}

/** Returns the categories with a monthly limit. The limit that is used up most comes first. */
export const limitMeters = (categories: readonly BudgetCategory[], spending: Spending): LimitMeter[] =>
  categories
    .filter(isBudgeted)
    .map(({ id, label, limit }) => {
      // A category without any spending has no entry in the map and counts as 0, so its meter is
      // still shown, just empty.
      const spent = spending.get(id) ?? 0
      // Spending 150 of 200 gives 0.75 and 250 of 200 gives 1.25, so the second meter is sorted
      // above the first. Categories without a limit have to be filtered out before this division.
      return { id, label, limit, spent, ratio: spent / limit }
    })
    .sort((a, b) => b.ratio - a.ratio)

/**
 * Every meter gets this height, so its label of up to two lines and the bar have to fit into it.
 */
const METER_HEIGHT = 52

interface MonthOverviewProps {
  /**
   * Must already be limited to one month: `totals` adds up whatever it is given, and the label
   * says “this month” regardless.
   */
  month: readonly Transaction[]
  meters: readonly LimitMeter[]
  currency: Currency
}

/** The income and expenses of a month, and how far its limits are used up. */
export function MonthOverview({ month, meters, currency }: MonthOverviewProps) {
  const { income, expense } = totals(month)
  return (
    <>
      <div className="mb-3 flex flex-wrap items-center gap-x-5 font-display text-section tabular-nums">
        <span className="flex items-center gap-1.5 text-success-text" title="Income">
          <ArrowDownLeft aria-label="Income" className="size-4" />
          {formatMoney(income, currency)}
        </span>
        <span className="flex items-center gap-1.5 text-danger-text" title="Expenses">
          <ArrowUpRight aria-label="Expenses" className="size-4" />
          {formatMoney(expense, currency)}
        </span>
        <span className="ml-auto font-sans text-small font-normal text-muted-foreground">this month</span>
      </div>
      {meters.length === 0 ? (
        <WidgetNote>No category limits set. Set one and it appears here as a meter.</WidgetNote>
      ) : (
        <WidgetList readOnly items={meters} heightOf={() => METER_HEIGHT}>
          {({ label, spent, limit, ratio }) => (
            <div className="flex h-full flex-col justify-center gap-1.5 border-t border-border px-3">
              <p className="flex items-baseline gap-3">
                <span className="line-clamp-2 min-w-0 flex-1 leading-4.5">{label}</span>
                <span
                  className={cx(
                    'shrink-0 text-small tabular-nums',
                    ratio > 1 ? 'font-medium text-danger-text' : 'text-muted-foreground',
                  )}
                >
                  {`${formatMoney(spent, currency)} / ${formatMoney(limit, currency)}`}
                </span>
              </p>
              <ProgressBar percent={asPercent(ratio)} ink={ratio > 1 ? 'bg-danger' : 'bg-primary'} />
            </div>
          )}
        </WidgetList>
      )}
    </>
  )
}
