/*
 * Shows the statistics of a budget for one period: the chart of running totals, the key figures,
 * the exceeded limits, and the spending by category as a table and a pie. `BudgetStats` gets the
 * figures from one call to `readStatistics` and hands them to the other components, so the table
 * and the pie work from the same categories and the same total. Nothing here keeps state; new
 * props simply lead to new figures at the next render. The small components at the end handle
 * layout and formatting.
 */
import { TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { formatBalance, formatMoney, type Currency, type Minor } from '@/lib/money'
import { asPercent } from '@/lib/percent'
import { periodPhrase, type Period } from '@/lib/periods'
import type { Transaction } from '../model'
import { Delta } from '../overview/Delta'
import type { BudgetSettings } from '../settings'
import { CashflowChart } from './CashflowChart'
import { CategoryPie } from './CategoryPie'
import { readStatistics, type Overspend, type Statistics } from './statistics'

/**
 * `period` and `anchor` belong together: as a pair they go to `readStatistics` for the figures and
 * to `periodPhrase` for the wording, so that both describe the same span of time.
 */
interface BudgetStatsProps {
  all: readonly Transaction[]
  settings: BudgetSettings
  period: Period
  anchor: string
}

export function BudgetStats({ all, settings, period, anchor }: BudgetStatsProps) {
  const { currency } = settings
  const statistics = readStatistics(all, settings, period, anchor)
  const { opening, closing, total, categories, over, series } = statistics
  // Relies on the categories being sorted by spending, biggest first, as the text above the table
  // also promises. For an empty list this is undefined. The check for `spent > 0` further down
  // also covers a first category without any spending.
  const [biggest] = categories
  const phrase = periodPhrase(period, anchor)
  // The first card tests its cases in a fixed order. A day gets the explanation even if it has
  // transactions, and an empty series gets a sentence, because `CashflowChart` renders nothing
  // without points and would leave the card blank. Further down, the second grid column and the
  // pie depend on the same condition, `total > 0`; without a total, the table takes the full
  // width.
  return (
    <div className="@container flex flex-col gap-3.5">
      <h2 className="font-display text-section">Overview</h2>
      <div className="grid gap-3.5 @4xl:grid-cols-[minmax(0,2fr)_minmax(0,1fr)]">
        <Card>
          {period === 'day' ? (
            <Blank>
              A day has no shape to plot — every transaction on it falls at the same point. Switch to Month to
              see the run.
            </Blank>
          ) : series.length === 0 ? (
            <Blank>Nothing was logged {phrase}.</Blank>
          ) : (
            <CashflowChart points={series} currency={currency} caption={`Running totals ${phrase}`} />
          )}
        </Card>
        <div className="flex min-w-0 flex-col gap-3.5">
          <Figure label={`Balance ${phrase}`}>
            <Balance amount={opening} currency={currency} className="text-muted-foreground" />
            <span className="text-muted-foreground">→</span>
            <Balance amount={closing} currency={currency} className="font-semibold" />
          </Figure>
          <Figure label="Most spent on">
            {biggest && biggest.spent > 0 ? (
              <>
                <Pill color={biggest.color}>{biggest.label}</Pill>
                <span className="font-semibold">{formatMoney(biggest.spent, currency)}</span>
              </>
            ) : (
              <span className="text-muted-foreground">Nothing spent yet</span>
            )}
          </Figure>
          {over.length > 0 && <Exceeded over={over} currency={currency} />}
        </div>
      </div>

      <div className="mt-2.5">
        <h2 className="font-display text-section">Where the money went</h2>
        <p className="text-small text-muted-foreground">
          Every category with spending {phrase}, biggest first, and how much of the total each was.
        </p>
      </div>
      <div className={cx('grid items-start gap-3.5', total > 0 && '@4xl:grid-cols-[minmax(0,1fr)_260px]')}>
        <Card className="overflow-x-auto px-0 py-0">
          {categories.length === 0 ? (
            <Blank>No spending {phrase}.</Blank>
          ) : (
            <Ranking {...statistics} currency={currency} compared={period !== 'all'} />
          )}
        </Card>
        {total > 0 && (
          <Card>
            <h3 className="text-small text-muted-foreground">What it consists of</h3>
            <CategoryPie categories={categories} currency={currency} total={total} />
          </Card>
        )}
      </div>
    </div>
  )
}

/**
 * `min-w-0` lets the card become narrower than its content. Without it, a wide child would push
 * the card beyond its grid column. The card around the ranking adds `overflow-x-auto`, so a table
 * that is too wide scrolls inside it.
 */
function Card({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <div className={cx('min-w-0 rounded-card border border-border bg-card px-5 py-4 shadow-card', className)}>
      {children}
    </div>
  )
}

const Blank = ({ children }: { children: ReactNode }) => (
  <p className="mx-auto max-w-96 px-4 py-16 text-center text-small text-balance text-muted-foreground">
    {children}
  </p>
)

/**
 * The children end up inside a `<p>`, so they must be inline content. A block element such as a
 * `<div>` would be invalid HTML there.
 */
function Figure({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Card>
      <h3 className="text-small text-muted-foreground">{label}</h3>
      <p className="mt-1.5 flex flex-wrap items-center gap-x-2.5 gap-y-1 font-display text-[18px]/6 tabular-nums">
        {children}
      </p>
    </Card>
  )
}

interface BalanceProps {
  amount: Minor
  currency: Currency
  className: string
}

/**
 * The danger colour is added only below zero, so a balance of exactly 0 keeps the caller's colour.
 */
const Balance = ({ amount, currency, className }: BalanceProps) => (
  <span className={cx(className, amount < 0 && 'text-danger-text')}>{formatBalance(amount, currency)}</span>
)

/**
 * Expects at least one entry, which the caller checks. With an empty list, the heading would read
 * "0 limits exceeded".
 */
function Exceeded({ over, currency }: { over: readonly Overspend[]; currency: Currency }) {
  return (
    <section className="rounded-card border border-danger/50 bg-danger/8 px-5 py-4 text-small">
      <h3 className="flex items-center gap-2 font-medium text-danger-text">
        <TriangleAlert className="size-4" />
        {over.length === 1 ? 'One limit exceeded' : `${over.length} limits exceeded`}
      </h3>
      <ul className="mt-2.5 flex flex-col gap-2">
        {over.map(({ id, label, color, by }) => (
          <li key={id} className="flex items-center justify-between gap-3">
            <Pill color={color}>{label}</Pill>
            <span className="font-medium text-danger-text tabular-nums">
              {formatMoney(by, currency, { signed: true })}
            </span>
          </li>
        ))}
      </ul>
    </section>
  )
}

/**
 * Extends `Statistics` so that the caller can spread the whole result into the component, although
 * `Ranking` reads only the categories and the total from it.
 */
interface RankingProps extends Statistics {
  currency: Currency
  /** There is a previous period to compare with. */
  compared: boolean
}

/**
 * Keeps the order of the categories as given and does no sorting. The header and the rows must
 * agree on their columns: `compared` switches the last one in both places, and the share column is
 * hidden in both by the same class when the container is narrow. `good="down"` is there because
 * these are expenses, where a fall is the welcome direction.
 */
function Ranking({ categories, total, currency, compared }: RankingProps) {
  return (
    <table className="w-full text-small @max-xl:[&_:is(td,th):not(:first-child)]:pl-2 @max-xl:[&_:is(td,th):not(:last-child)]:pr-2">
      <thead className="text-left text-label text-muted-foreground *:h-11 [&_th]:px-5 [&_th]:font-medium">
        <tr>
          <th>Category</th>
          <th className="w-2/5 @max-xl:hidden">Share of spending</th>
          <th className="text-right!">Spent</th>
          {compared && <th className="text-right!">vs previous</th>}
        </tr>
      </thead>
      <tbody className="[&_td]:h-11 [&_td]:border-t [&_td]:border-border [&_td]:px-5">
        {categories.map(({ id, label, color, spent, delta }) => {
          // The check prevents a division by zero. A category with 30 out of a total of 120 gets
          // 0.25, which sets both the length of the bar and the percentage beside it.
          const share = total > 0 ? spent / total : 0
          return (
            <tr key={id}>
              <td className="max-w-48">
                <Pill color={color} className="block w-max">
                  {label}
                </Pill>
              </td>
              <td className="@max-xl:hidden">
                <div className="flex items-center gap-3">
                  <SpendBar fraction={share} />
                  <span className="w-10 text-right text-muted-foreground tabular-nums">
                    {asPercent(share)}%
                  </span>
                </div>
              </td>
              <td className="text-right font-medium tabular-nums">{formatMoney(spent, currency)}</td>
              {compared && (
                <td>
                  <div className="flex justify-end">
                    <Delta value={delta} currency={currency} good="down" />
                  </div>
                </td>
              )}
            </tr>
          )
        })}
      </tbody>
    </table>
  )
}

/**
 * Expects a fraction from 0 to 1 and turns it into a width in percent. 0.25 becomes 25%, 0.004
 * would be 0.4% and is raised to 1.5%, and 0 stays 0, so a category without spending shows no bar.
 * The bar is hidden from screen readers because the percentage next to it says the same.
 */
function SpendBar({ fraction }: { fraction: number }) {
  return (
    <span aria-hidden className="h-2 flex-1 overflow-hidden rounded-pill bg-fill-3">
      <span
        className="block h-full rounded-pill bg-primary"
        // Even the smallest share is visible.
        style={{ width: `${fraction > 0 ? Math.max(fraction * 100, 1.5) : 0}%` }}
      />
    </span>
  )
}
