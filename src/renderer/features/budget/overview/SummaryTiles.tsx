import { ArrowDownLeft, ArrowUpRight, Wallet } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { amountSize } from '@/components/ui/amountSize'
import { cx } from '@/lib/cx'
import type { Icon } from '@/lib/menu'
import { formatMoney, type Currency, type Minor } from '@/lib/money'
import { Delta } from './Delta'
import type { Summary } from './summary'

interface TileProps {
  icon: Icon
  label: string
  caption: string
  value: string
  bad?: boolean
  children?: ReactNode
}

function Tile({ icon: Glyph, label, caption, value, bad = false, children }: TileProps) {
  return (
    <section
      aria-label={label}
      className="@container min-w-0 rounded-card border border-border bg-card px-5 py-4 shadow-card"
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
      <p className="truncate text-label text-muted-foreground">{caption}</p>
      {children && <div className="mt-2 text-small">{children}</div>}
    </section>
  )
}

interface SummaryTilesProps {
  summary: Summary
  currency: Currency
  /** "March 2026" */
  label: string
  /** "in March 2026" */
  phrase: string
}

export function SummaryTiles({ summary, currency, label, phrase }: SummaryTilesProps) {
  const { balance, income, expense, net, before } = summary
  const money = (amount: Minor) => formatMoney(amount, currency)
  const against = { currency, suffix: 'vs the period before' }
  return (
    <div
      className="grid gap-3.5 md:grid-cols-3"
      style={{ '--amount': amountSize([balance, income, expense].map(money), '100cqi') } as CSSProperties}
    >
      <Tile
        icon={Wallet}
        label="Balance"
        caption="Now, across the whole ledger"
        value={money(balance)}
        bad={balance < 0}
      >
        <p className="truncate text-muted-foreground">
          {net === 0 ? (
            `Level ${phrase}`
          ) : (
            <>
              <span
                className={cx('font-medium tabular-nums', net > 0 ? 'text-success-text' : 'text-danger-text')}
              >
                {formatMoney(net, currency, { signed: true })}
              </span>{' '}
              {phrase}
            </>
          )}
        </p>
      </Tile>
      <Tile icon={ArrowDownLeft} label="Money in" caption={label} value={money(income)}>
        {before && <Delta {...against} value={income - before.income} />}
      </Tile>
      <Tile icon={ArrowUpRight} label="Money out" caption={label} value={money(expense)}>
        {before && <Delta {...against} value={expense - before.expense} good="down" />}
      </Tile>
    </div>
  )
}
