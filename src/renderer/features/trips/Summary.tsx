/*
 * Works out three figures over a list of trips and shows them as tiles. The page calls `totalsOf`
 * with its trips and hands the result to `Summary`, which turns it into text with `whenText` and
 * `formatMoney`.
 */
import { cx } from '@/lib/cx'
import { formatMoney, type Currency, type Minor } from '@/lib/money'
import { sortTrips, spentOf, titleOf, whenText, type Trip } from './model'

interface Totals {
  /** The first trip that starts in two days or later. */
  next: Trip | undefined
  places: number
  spent: Minor
}

/**
 * `next` depends on the wording of `whenText`: only a text that starts with "In " counts, so
 * changing that wording there changes which trip is found here. The order comes from `sortTrips`.
 * A place entered in two trips counts twice, and with no trips both sums are 0.
 */
export function totalsOf(trips: readonly Trip[], today: string): Totals {
  return {
    next: sortTrips(trips, today).find((trip) => whenText(trip, today)?.startsWith('In ')),
    places: trips.reduce((sum, { places }) => sum + places.length, 0),
    spent: trips.reduce((sum, trip) => sum + spentOf(trip), 0),
  }
}

interface TileProps {
  label: string
  value: string | number
  hint?: string | undefined
  className?: string | undefined
}

function Tile({ label, value, hint, className }: TileProps) {
  return (
    <section
      aria-label={label}
      className="@container min-w-0 rounded-card border border-border bg-card px-5 py-4 shadow-card"
    >
      <h2 className="text-small text-muted-foreground">{label}</h2>
      <p
        className={cx(
          'mt-0.5 truncate font-display text-amount tabular-nums @max-[7.25rem]:text-dialog',
          className,
        )}
      >
        {value}
      </p>
      {hint && <p className="line-clamp-2 text-small text-soft-foreground">{hint}</p>}
    </section>
  )
}

interface SummaryProps {
  totals: Totals
  today: string
  currency: Currency
}

/**
 * The first tile fills both columns of the narrow grid, which leaves the other two side by side
 * below it.
 */
export function Summary({ totals: { next, places, spent }, today, currency }: SummaryProps) {
  return (
    <div className="@container mb-5">
      <div className="grid grid-cols-2 gap-3.5 *:first:col-span-2 @lg:grid-cols-3 @lg:*:first:col-span-1">
        <Tile
          label="Next trip"
          value={(next && whenText(next, today)) ?? 'Nothing booked'}
          hint={next && titleOf(next)}
          // "Nothing booked" is longer than the other values, so it needs a smaller font in a narrow tile.
          className={next ? undefined : '@max-[13rem]:text-dialog/9 @max-[9rem]:text-section/9'}
        />
        <Tile label="Places visited" value={places} />
        <Tile label="Spent on trips" value={formatMoney(spent, currency, { compact: true })} />
      </div>
    </div>
  )
}
