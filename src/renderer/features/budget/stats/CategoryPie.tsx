/*
 * Draws the spending by category as an SVG pie with a legend below it. `pieSlices` turns the
 * categories and the total into slices with a share and two angles, and both the pie and the
 * legend are rendered from that one list, in the same order. The key of the marked slice is the
 * only state and connects the two: pointing at a slice or at its row enlarges the slice and
 * highlights the row.
 */
import { useState } from 'react'
import { iconColorOf } from '@/lib/colors'
import { cx } from '@/lib/cx'
import { formatMoney, type Currency, type Minor } from '@/lib/money'
import { asPercent } from '@/lib/percent'
import { arcPath, pieSlices } from './slices'
import type { CategoryStat } from './statistics'

/**
 * In units of the 180 by 180 view box, not in px. The radius leaves 12 units to each edge, enough
 * for a marked slice, which grows to 78 * 1.03 = 80.34, and its outline.
 */
const CENTRE = 90
const RADIUS = 78
/** Smaller slices have no room for their percentage. */
const NAMED_SHARE = 0.08

/**
 * If the style sheet has no variable for the colour, CSS falls back to grey.
 */
const fillOf = (color: string | undefined) => `var(--icon-${iconColorOf(color)}, var(--icon-grey))`

interface CategoryPieProps {
  categories: readonly CategoryStat[]
  currency: Currency
  /** The sum of all expenses. */
  total: Minor
}

/** A pie chart of the expenses by category. */
export function CategoryPie({ categories, currency, total }: CategoryPieProps) {
  const [marked, setMarked] = useState<string | null>(null)
  const slices = pieSlices(categories, total)
  // Spread on both the slice and its legend row, so it has to get the same key in both places.
  const mark = (key: string) => ({
    onPointerEnter: () => setMarked(key),
    onPointerLeave: () => setMarked(null),
  })
  const percent = (share: number) => `${asPercent(share)}%`
  return (
    <>
      <svg
        role="img"
        aria-label={`Spending by category: ${slices.map(({ label, share }) => `${label} ${percent(share)}`).join(', ')}`}
        viewBox="0 0 180 180"
        className="mx-auto my-2 block w-full max-w-45"
      >
        {slices.map(({ key, label, color, spent, share, from, to }) => {
          // Shared by the circle and the path, so that a single slice looks and reacts like the
          // others.
          const sliceProps = {
            fill: fillOf(color),
            stroke: 'var(--card)',
            strokeWidth: 2,
            className: 'origin-center transition-transform duration-150',
            style: { scale: key === marked ? '1.03' : undefined },
          }
          // The angle halfway through the slice, in radians, for the position of the percentage at
          // 62% of the radius. For a slice from 0 to π/2 it is π/4, which puts the text at about
          // 124, 124: below and to the right of the centre, as y grows downwards.
          const middle = (from + to) / 2
          // A single slice is drawn as a circle because an SVG arc that ends where it starts is
          // not drawn at all.
          return (
            <g key={key} {...mark(key)}>
              <title>{`${label} — ${formatMoney(spent, currency)} (${percent(share)})`}</title>
              {slices.length === 1 ? (
                <circle cx={CENTRE} cy={CENTRE} r={RADIUS} {...sliceProps} />
              ) : (
                <path d={arcPath(CENTRE, CENTRE, RADIUS, from, to)} {...sliceProps} />
              )}
              {share >= NAMED_SHARE && (
                <text
                  x={CENTRE + RADIUS * 0.62 * Math.cos(middle)}
                  y={CENTRE + RADIUS * 0.62 * Math.sin(middle)}
                  textAnchor="middle"
                  dominantBaseline="central"
                  fontSize={10}
                  fontWeight={600}
                  fill={`var(--icon-foreground-${iconColorOf(color)}, var(--icon-foreground))`}
                  className="pointer-events-none"
                >
                  {percent(share)}
                </text>
              )}
            </g>
          )
        })}
      </svg>
      <ul className="text-small">
        {slices.map(({ key, label, color, spent, share }) => (
          <li
            key={key}
            {...mark(key)}
            className={cx(
              '-mx-2 flex min-h-7 items-center gap-2 rounded-menu px-2 py-1 transition-colors',
              key === marked && 'bg-fill-2',
            )}
          >
            <span
              aria-hidden
              className="size-2.5 shrink-0 rounded-[3px]"
              style={{ background: fillOf(color) }}
            />
            <span className="line-clamp-2 min-w-0 flex-1 text-soft-foreground">{label}</span>
            <span className="font-medium tabular-nums">
              {formatMoney(spent, currency, { compact: true })}
            </span>
            <span className="w-10 shrink-0 text-right text-muted-foreground tabular-nums">
              {percent(share)}
            </span>
          </li>
        ))}
      </ul>
    </>
  )
}
