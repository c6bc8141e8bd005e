/*
 * Turns a signed difference into an arrow, a colour and a text, with the colour depending on which
 * direction is welcome.
 */
import { ArrowDown, ArrowUp, Minus } from 'lucide-react'
import { cx } from '@/lib/cx'
import { formatMoney, type Currency, type Minor } from '@/lib/money'

interface DeltaProps {
  value: Minor
  currency: Currency
  /** Whether an increase or a decrease is good. */
  good?: 'up' | 'down'
}

/** The difference from an earlier amount. */
export function Delta({ value, currency, good = 'up' }: DeltaProps) {
  const Sign = value === 0 ? Minus : value > 0 ? ArrowUp : ArrowDown
  // The comparison with 0 is evaluated first. With `good` as 'down', -500 gives false === false,
  // so a fall counts as good. For 0 the result is not used.
  const isGood = value > 0 === (good === 'up')
  return (
    <span
      className={cx(
        'inline-flex items-center gap-1 whitespace-nowrap tabular-nums',
        value === 0 && 'text-muted-foreground',
        value !== 0 && (isGood ? 'font-medium text-success-text' : 'font-medium text-danger-text'),
      )}
    >
      <Sign aria-hidden className="size-3.5" />
      {value === 0 ? 'No change' : formatMoney(value, currency, { signed: true })}
    </span>
  )
}
