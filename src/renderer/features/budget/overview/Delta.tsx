import { ArrowDown, ArrowUp, Minus } from 'lucide-react'
import { cx } from '@/lib/cx'
import { formatMoney, type Currency, type Minor } from '@/lib/money'

interface DeltaProps {
  value: Minor
  currency: Currency
  /** The direction that is welcome. */
  good?: 'up' | 'down'
  suffix?: string | undefined
}

/** A change against an earlier figure. */
export function Delta({ value, currency, good = 'up', suffix }: DeltaProps) {
  const Sign = value === 0 ? Minus : value > 0 ? ArrowUp : ArrowDown
  const welcome = value > 0 === (good === 'up')
  return (
    // A suffix of which hardly a word would show goes to a second line, which does not.
    <span className="flex h-4.5 min-w-0 flex-wrap items-center gap-1 overflow-hidden text-muted-foreground">
      <span
        className={cx(
          'flex shrink-0 items-center gap-1 tabular-nums',
          value !== 0 && (welcome ? 'font-medium text-success-text' : 'font-medium text-danger-text'),
        )}
      >
        <Sign aria-hidden className="size-3.5" />
        {value === 0 ? 'No change' : formatMoney(value, currency, { signed: true })}
      </span>
      {suffix && <span className="grow basis-16 truncate">{suffix}</span>}
    </span>
  )
}
