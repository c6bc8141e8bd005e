/*
 * Draws one trip as a button for the list and computes how high that button will be. `cardHeight`
 * and the markup must agree, because the list reserves the space before a card is rendered. Both
 * ask `hasDestination` and `hasFoot` which optional lines exist, so a new line has to be added to
 * the markup and the sum alike.
 */
import { MapPin, Plane, Wallet } from 'lucide-react'
import { memo } from 'react'
import { iconColorStyle } from '@/components/ui/icons/PageIcon'
import { Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { formatMoney, type Currency } from '@/lib/money'
import { dateRangeText, spentOf, statusMeta, titleOf, whenText, type Trip } from './model'

interface TripCardProps {
  trip: Trip
  today: string
  currency: Currency
  /** Whether this trip is open. */
  active: boolean
  onOpen: (id: string) => void
}

/**
 * These repeat sizes from the class names below: 22 is the minimum height of the title row and 21
 * the height of each further line. A card with a destination and a foot is 2 * 14 + 22 + 3 * 21 =
 * 113 px high, one with only its title and dates 71 px.
 */
const PADDING = 14
const TITLE = 22
const LINE = 21

/** Which of the optional lines the card has. */
const hasDestination = (trip: Trip) => trip.destination.trim() !== ''
/**
 * Either part is enough for the foot: a trip without a time text still has one once something is
 * spent. A destination of spaces only, in contrast, counts as no destination.
 */
const hasFoot = (trip: Trip, today: string) => whenText(trip, today) !== null || spentOf(trip) > 0

/** The height of a card in px, known without rendering it. */
export const cardHeight = (trip: Trip, today: string): number =>
  2 * PADDING + TITLE + LINE * (1 + Number(hasDestination(trip)) + Number(hasFoot(trip, today)))

/**
 * `memo` skips the cards whose props stay the same, which works only while the parent passes the
 * same `onOpen` function on each render.
 */
export const TripCard = memo(function TripCard({ trip, today, currency, active, onOpen }: TripCardProps) {
  const { id, destination, color } = trip
  const status = statusMeta(trip.status)
  const spent = spentOf(trip)
  return (
    <button
      type="button"
      aria-current={active || undefined}
      onClick={() => onOpen(id)}
      className={cx(
        'flex h-full w-full items-center rounded-card border px-3.5 text-left text-small shadow-card focus-ring transition-colors',
        active ? 'border-active-edge bg-selected' : 'border-border bg-card hover:border-border-strong',
      )}
    >
      {/* Centred, so that a title of two lines can use the padding above and below. */}
      <span className="flex w-full gap-2">
        <Plane
          className="mt-[3px] size-4 shrink-0 text-muted-foreground"
          style={{ color: iconColorStyle(color) }}
        />
        <span className="min-w-0 flex-1">
          <span className="flex min-h-[22px] items-center gap-2">
            <span className="line-clamp-2 min-w-0 flex-1 text-body/4.5 font-medium">{titleOf(trip)}</span>
            <Pill color={status.color} className="shrink-0">
              {status.label}
            </Pill>
          </span>
          {hasDestination(trip) && (
            <span className="flex h-[21px] items-center gap-1.5 text-soft-foreground">
              <MapPin className="size-3.5 shrink-0 text-muted-foreground" />
              <span className="truncate">{destination}</span>
            </span>
          )}
          <span
            className={cx(
              'block h-[21px] truncate leading-[21px]',
              trip.startDate ? 'font-display font-medium' : 'text-soft-foreground',
            )}
          >
            {dateRangeText(trip) || 'No dates yet'}
          </span>
          {hasFoot(trip, today) && (
            <span className="flex h-[21px] items-center gap-2 font-display text-soft-foreground tabular-nums">
              <span className="flex-1 truncate">{whenText(trip, today)}</span>
              {spent > 0 && (
                <>
                  <Wallet className="size-3.5 shrink-0 text-muted-foreground" />
                  {formatMoney(spent, currency, { compact: true })}
                </>
              )}
            </span>
          )}
        </span>
      </span>
    </button>
  )
})
