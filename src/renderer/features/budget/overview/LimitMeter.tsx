/*
 * Draws one row with a bar, the amounts and what remains, all worked out from the props without
 * any state. The row shows compact amounts, and its tooltip has them without the compact option.
 */
import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'
import { formatMoney, type Currency, type Minor } from '@/lib/money'
import { clamp01 } from '@/lib/percent'

interface LimitMeterProps {
  /** The category, unless it is named elsewhere. */
  label?: ReactNode
  spent: Minor
  limit: Minor | null | undefined
  currency: Currency
  /** Shows an exceeded limit in red. The text says so in any case. */
  highlight?: boolean
}

/** Shows how much of a monthly limit is used up. Renders nothing if there is no limit. */
export function LimitMeter({ label, spent, limit, currency, highlight = true }: LimitMeterProps) {
  // A limit of 0 is treated like a missing one, which also keeps the bar's width from being
  // divided by zero.
  if (!limit) return null
  // Spending exactly the limit is not over it: the row then says that 0 is left.
  const over = spent > limit
  const red = over && highlight
  // Has no sign because the word next to it tells the side. With 12000 spent of 10000 this is 2000
  // and the word is "over", while the bar gets its width from `clamp01(1.2)`.
  const rest = Math.abs(limit - spent)
  const exact = (amount: Minor) => formatMoney(amount, currency)
  const short = (amount: Minor) => formatMoney(amount, currency, { compact: true })
  return (
    <div
      title={`${exact(spent)} spent of ${exact(limit)} — ${exact(rest)} ${over ? 'over' : 'left'} this month`}
      className="flex min-w-0 items-center gap-x-3 gap-y-1.5 text-small tabular-nums @max-md:flex-wrap"
    >
      {label}
      <span
        aria-hidden
        className="h-1.5 min-w-8 flex-1 overflow-hidden rounded-pill bg-fill-3 @max-md:order-2 @max-md:basis-1/2"
      >
        <span
          className={cx(
            'block h-full rounded-pill transition-[width] duration-300',
            red ? 'bg-danger' : 'bg-primary',
          )}
          style={{ width: `${clamp01(spent / limit) * 100}%` }}
        />
      </span>
      <span className="shrink-0 text-soft-foreground @max-md:order-3">
        {short(spent)}
        <span className="text-muted-foreground"> / {short(limit)}</span>
      </span>
      <span
        className={cx(
          'min-w-20 shrink-0 text-right whitespace-nowrap @max-md:order-1 @max-md:ml-auto',
          red ? 'font-medium text-danger-text' : 'text-muted-foreground',
        )}
      >
        {short(rest)} {over ? 'over' : 'left'}
      </span>
    </div>
  )
}
