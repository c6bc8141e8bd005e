/*
 * Draws daily completion as an SVG line with a filled area, an average line and a tooltip. The
 * points are placed by index along the measured width and by their fraction along a fixed height.
 * runsOf splits them wherever nothing was due, and each run becomes a path of its own. The pointer
 * position is turned back into an index, the one piece of state that the component sets itself;
 * the marker and the tooltip follow from it.
 */
import { useState } from 'react'
import { cx } from '@/lib/cx'
import { formatDate, formatShortDay, formatWeekday } from '@/lib/dates'
import { asPercent } from '@/lib/percent'
import { spacedLabels } from '@/lib/spacedLabels'
import { useMeasuredWidth } from '@/lib/useMeasured'
import { meanOf, type DayPoint } from './statistics'

const PLOT = 200
const PAD = { top: 14, right: 16, bottom: 26, left: 40 }
/**
 * 14 + 200 + 26 = 240 px. The labels of the days stand in the bottom padding, those of the ticks
 * in the left one.
 */
const HEIGHT = PAD.top + PLOT + PAD.bottom
const TICKS = [0, 0.25, 0.5, 0.75, 1]
/** The smallest distance between two labels, in px. */
const LABEL_GAP = 52
/** Longer periods only have labels for the months. */
const NAMED_DAYS = 120

/**
 * SVG counts y downwards, so a higher share gives a smaller y: 0 lies at 214, 0.25 at 164 and 1 at
 * 14.
 */
const yOf = (fraction: number) => PAD.top + PLOT - fraction * PLOT

/** Returns the number of points per label. */
export const labelEvery = (count: number, width: number) =>
  Math.max(1, Math.ceil(count / Math.max(1, Math.floor(width / LABEL_GAP))))

/** Returns the indices of consecutive points on which something was due. A day with nothing due interrupts the line. */
export function runsOf(points: readonly DayPoint[]): number[][] {
  // Begins with an empty run, so that the first due day has one to join.
  const runs: number[][] = [[]]
  points.forEach(({ due }, index) => {
    // Days without anything due can leave empty runs behind. With due = 1, 1, 0, 0, 1 the result
    // is [0, 1], [], [4], and the filter below removes the middle one.
    if (due > 0) runs.at(-1)?.push(index)
    else runs.push([])
  })
  return runs.filter(({ length }) => length > 0)
}

interface CompletionTrendProps {
  /** Oldest first. */
  points: readonly DayPoint[]
  /** The dates of the period. */
  caption: string
}

/** A line chart of what was done each day, as a share of what was due. */
export function CompletionTrend({ points, caption }: CompletionTrendProps) {
  const [box, measured] = useMeasuredWidth()
  const [hovered, setHovered] = useState<number | null>(null)
  // The lower bound keeps the width positive even if the measured one is 0, because the pointer
  // code divides by it. A box of 576 px leaves 520 for the plot.
  const width = Math.max(120, measured - PAD.left - PAD.right)
  // This is -1 without points and 0 with a single one; xOf and the pointer code handle both.
  const last = points.length - 1
  // Spreads the points from edge to edge: of 7 points on 520 px, index 3 lies at 40 + 260 = 300. A
  // single point goes to the middle, as 0 / 0 would give NaN.
  const xOf = (index: number) => PAD.left + (last > 0 ? (index / last) * width : width / 2)
  // `days` belongs to the mean and may differ from the number of points. The average line is left
  // out unless it is above 1.
  const { mean, days } = meanOf(points)
  // There is one name per point, and labelEvery sets the spacing: 520 px have room for 10 labels,
  // so 90 points get one for every 9.
  const names = points.map(({ day }) =>
    points.length > NAMED_DAYS ? formatDate(day, 'MMM') : formatShortDay(day),
  )
  // Gives an "x y" pair. Joined with L, such pairs form the line of a path.
  const at = (index: number) => `${xOf(index)} ${yOf(points[index]?.fraction ?? 0)}`
  // Undefined if the index lies outside the points, for instance when a shorter period arrives
  // while the pointer rests on the chart. The marker and the tooltip are then not drawn.
  const point = hovered === null ? undefined : points[hovered]

  return (
    <>
      <header className="flex flex-wrap items-center justify-between gap-x-4 text-small text-muted-foreground">
        <span className="flex items-center gap-2">
          <span className="size-2 rounded-pill bg-primary" />
          Completed that day
        </span>
        {caption}
      </header>
      <div
        ref={box}
        className="relative"
        onPointerMove={({ clientX, currentTarget }) => {
          // Measured from the left edge of the plot, so it is negative over the tick labels.
          const x = clientX - currentTarget.getBoundingClientRect().left - PAD.left
          // Picks the nearest point: x = 200 on 520 px with last = 6 gives 2.3, so index 2. The
          // clamp maps the paddings to the first and last points. Without points the result is -1,
          // which matches no point.
          setHovered(Math.min(Math.max(Math.round((x / width) * last), 0), last))
        }}
        onPointerLeave={() => setHovered(null)}
      >
        <svg
          role="img"
          aria-label={`Daily completion. Average ${asPercent(mean)} per cent over ${days} days.`}
          width="100%"
          height={HEIGHT}
          className="block overflow-visible fill-muted-foreground font-display text-tiny tabular-nums"
        >
          {TICKS.map((tick) => (
            <g key={tick}>
              <line
                x1={PAD.left}
                x2={PAD.left + width}
                y1={yOf(tick)}
                y2={yOf(tick)}
                className="stroke-border"
              />
              <text x={PAD.left - 8} y={yOf(tick) + 4} textAnchor="end">
                {asPercent(tick)}%
              </text>
            </g>
          ))}
          {spacedLabels(names, labelEvery(names.length, width), width).map(
            (label, index) =>
              label && (
                <text key={index} x={xOf(index)} y={PAD.top + PLOT + 16} textAnchor="middle">
                  {label}
                </text>
              ),
          )}
          {runsOf(points).map((run) => {
            // runsOf returns no empty runs, so the fallback values just satisfy the type checker.
            // In a run of one day, both ends are the same index.
            const [first = 0, end = first] = [run[0], run.at(-1)]
            const line = run.map(at).join('L')
            // The area starts and ends on the baseline, while the line follows the points alone. A
            // path with a single point has no length and draws nothing, which is why a run of one
            // day also gets a circle.
            return (
              <g key={first}>
                <path
                  d={`M${xOf(first)} ${yOf(0)}L${line}L${xOf(end)} ${yOf(0)}Z`}
                  className="fill-primary/12"
                />
                <path
                  d={`M${line}`}
                  className="fill-none stroke-primary stroke-2"
                  strokeLinejoin="round"
                  strokeLinecap="round"
                />
                {run.length === 1 && (
                  <circle
                    cx={xOf(first)}
                    cy={yOf(points[first]?.fraction ?? 0)}
                    r={3}
                    className="fill-primary"
                  />
                )}
              </g>
            )
          })}
          {days > 1 && (
            <>
              <line
                x1={PAD.left}
                x2={PAD.left + width}
                y1={yOf(mean)}
                y2={yOf(mean)}
                className="stroke-muted-foreground"
                strokeWidth={0.75}
              />
              <text
                x={PAD.left + width}
                y={yOf(mean) - 5}
                textAnchor="end"
                className="stroke-(--card) stroke-4 [paint-order:stroke]"
              >
                average {asPercent(mean)}%
              </text>
            </>
          )}
          {hovered !== null && point && (
            <>
              <line
                x1={xOf(hovered)}
                x2={xOf(hovered)}
                y1={PAD.top}
                y2={PAD.top + PLOT}
                className="stroke-muted-foreground"
                strokeWidth={0.75}
              />
              {point.due > 0 && (
                <circle
                  cx={xOf(hovered)}
                  cy={yOf(point.fraction)}
                  r={4.5}
                  className="fill-primary stroke-(--card) stroke-2"
                />
              )}
            </>
          )}
        </svg>
        {hovered !== null && point && (
          <div
            className={cx(
              'pointer-events-none absolute top-0 rounded-field bg-popover px-3 py-2 text-label whitespace-nowrap shadow-menu ring-1 ring-border',
              hovered > points.length / 2 ? '-translate-x-[calc(100%+8px)]' : 'translate-x-2',
            )}
            style={{ left: xOf(hovered) }}
          >
            <div className="font-medium text-foreground">{formatWeekday(point.day)}</div>
            <div className="text-muted-foreground">
              {point.due === 0
                ? 'Nothing was due'
                : `${point.done}/${point.due} logged · ${asPercent(point.fraction)}%`}
            </div>
          </div>
        )}
      </div>
    </>
  )
}
