/*
 * Shows the balance, the income and the expenses in three tiles, with room for a change below each
 * amount. The balance covers the whole ledger, so its change is the net of the chosen period,
 * whereas income and expenses are compared with the period before. The sums arrive ready in
 * `summary`; the tiles receive formatted text and do no arithmetic themselves.
 */
import { ArrowDownLeft, ArrowUpRight, Wallet } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { amountSize } from '@/components/ui/amountSize'
import { cx } from '@/lib/cx'
import type { Icon } from '@/lib/menu'
import { formatBalance, formatMoney, type Currency, type Minor } from '@/lib/money'
import { Delta } from './Delta'
import type { Summary } from './summary'

interface TileProps {
  icon: Icon
  label: string
  caption: string
  value: string
  bad?: boolean
  /**
   * Rendered only together with a `note`; a change without one is not shown.
   */
  change?: ReactNode
  /** What the change refers to. */
  note?: string
}

/**
 * Takes the font size of the amount from `--amount`, which the element around the tiles has to
 * set. A long amount is cut off, so the title repeats it in full.
 */
function Tile({ icon: Glyph, label, caption, value, bad = false, change, note }: TileProps) {
  return (
    <section
      aria-label={label}
      className="@container flex min-w-0 flex-col rounded-card border border-border bg-card px-5 py-4 shadow-card"
    >
      <h3 className="flex items-center gap-2 text-small text-muted-foreground">
        <Glyph className="size-[15px] shrink-0" />
        {label}
      </h3>
      <p
        title={value}
        className={cx('mt-1.5 truncate font-display text-amount tabular-nums', bad && 'text-danger-text')}
        style={{ fontSize: 'var(--amount)' }}
      >
        {value}
      </p>
      <p className="text-label text-muted-foreground">{caption}</p>
      {note && (
        // The width of the tile decides whether both fit on one line, not the amount. So nothing moves between months.
        <p className="mt-auto flex items-center gap-x-1 pt-2 text-small text-muted-foreground @max-[15rem]:flex-col @max-[15rem]:items-start">
          {change}
          <span title={note} className="max-w-full min-w-0 truncate">
            {note}
          </span>
        </p>
      )}
    </section>
  )
}

interface SummaryTilesProps {
  summary: Summary
  currency: Currency
  /** The period, such as "March 2026". */
  label: string
  /** The period in a sentence, such as "in March 2026". */
  phrase: string
}

/**
 * The three formatted amounts go to `amountSize` together, so the tiles share one font size. It is
 * set as a custom property, which is inserted as text where it is used. A `cqi` unit in it is
 * therefore measured against the tile, which is a container itself, and not against the grid.
 */
export function SummaryTiles({ summary, currency, label, phrase }: SummaryTilesProps) {
  const { balance, income, expense, net, before } = summary
  const money = (amount: Minor) => formatBalance(amount, currency)
  // Spread into the tiles for income and expenses. If there is no earlier period, it is empty, and
  // without a note those tiles leave out the line with the change. For expenses of 8000 after
  // 10000, the change is -2000, which `good="down"` shows as a success.
  const comparison = before ? { note: 'vs the period before' } : {}
  return (
    <div
      className="grid gap-3.5 @lg:grid-cols-3"
      style={{ '--amount': amountSize([balance, income, expense].map(money), '100cqi') } as CSSProperties}
    >
      <Tile
        icon={Wallet}
        label="Balance"
        caption="Now, across the whole ledger"
        value={money(balance)}
        bad={balance < 0}
        change={
          net === 0 ? (
            'Level'
          ) : (
            <span
              className={cx('font-medium tabular-nums', net > 0 ? 'text-success-text' : 'text-danger-text')}
            >
              {formatMoney(net, currency, { signed: true })}
            </span>
          )
        }
        note={phrase}
      />
      <Tile
        icon={ArrowDownLeft}
        label="Money in"
        caption={label}
        value={money(income)}
        change={before && <Delta value={income - before.income} currency={currency} />}
        {...comparison}
      />
      <Tile
        icon={ArrowUpRight}
        label="Money out"
        caption={label}
        value={money(expense)}
        change={before && <Delta value={expense - before.expense} currency={currency} good="down" />}
        {...comparison}
      />
    </div>
  )
}
