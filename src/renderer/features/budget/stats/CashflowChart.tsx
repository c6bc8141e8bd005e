/*
 * Draws the running totals of money in and money out as two SVG lines, with a grid, labels and a
 * read-out for one point. `CashflowChart` turns indexes and amounts into pixels with `x` and `y`,
 * based on the measured width of its box; the drawing helpers get finished coordinates. The index
 * of the hovered point is the only state of its own. Pointer and arrow keys set it, and the guide
 * line, the stronger marks and the read-out follow from it. The drawing and the read-out are no
 * use to screen readers, so a hidden table repeats the totals.
 */
import { useState, type KeyboardEvent, type PointerEvent } from 'react'
import { cx } from '@/lib/cx'
import { formatMoney, type Currency, type Minor } from '@/lib/money'
import { spacedLabels } from '@/lib/spacedLabels'
import { useMeasuredWidth } from '@/lib/useMeasured'
import { labelEvery, niceMax } from './axis'
import type { SeriesPoint } from './series'

/**
 * Heights in px of the space above the plot, the plot itself and the strip for the labels below
 * it. They add up to the height of the SVG: 16 + 240 + 26 = 282.
 */
const TOP = 16
const PLOT_H = 240
const BOTTOM = 26
/**
 * The grid lines in quarters of the maximum, from the zero line to the top. The division by 4 in
 * `levels` has to match the last number.
 */
const GRID = [0, 1, 2, 3, 4]
/** If there are no more points than this, each one gets a mark. */
const MAX_MARKED = 14
/** The smallest distance between the two labels at the end of the lines, in px. */
const LINE = 14

/**
 * These two also serve as React keys for the lines, so they must differ.
 */
const IN = 'var(--success-text)'
const OUT = 'var(--danger-text)'

interface CashflowChartProps {
  points: readonly SeriesPoint[]
  currency: Currency
  caption: string
}

/** A chart of the running totals: all income and expenses up to each day or month. */
export function CashflowChart({ points, currency, caption }: CashflowChartProps) {
  const [box, width] = useMeasuredWidth()
  // Null means that no point is shown. The index may outlive the points it was set for. If the
  // list has become shorter, `points[hovered]` is undefined and the read-out disappears.
  const [hovered, setHovered] = useState<number | null>(null)
  const last = points.at(-1)
  // Must stay below the hooks, which have to run in the same order on every render. From here on
  // there is at least one point.
  if (!last) return null

  // Running totals don't fall as long as no single amount is negative, so the last point has the
  // largest values. If a total could fall, earlier points might lie above the plot.
  const largest = Math.max(last.income, last.expense)
  // `y` divides by this, so it must be above 0 even when all amounts are 0.
  const max = niceMax(largest)
  const short = (amount: Minor) => formatMoney(amount, currency, { compact: true })
  const ends = [short(last.income), short(last.expense)]
  const levels = GRID.map((line) => (max / 4) * line)
  // A quarter of the maximum can be a fraction, so it is rounded before formatting. Levels can
  // then share a text: a maximum of 2 would give 0, 1, 1, 2, 2. That is why a label equal to the
  // one below it is left out when the grid is drawn.
  const texts = levels.map((level) => short(Math.round(level)))
  const longest = (labels: readonly string[]) => Math.max(...labels.map(({ length }) => length))
  // Amounts of any length must fit beside the plot.
  const left = Math.max(56, longest(texts) * 6 + 14)
  // Both margins estimate the width of a text from its length. On this side, 8 characters need 8 *
  // 7 + 14 = 70 and get the minimum of 76, while 10 characters get 84.
  const right = Math.max(76, longest(ends) * 7 + 14)
  // Never less than 120, even if the box is very narrow; the drawing is then wider than the box. A
  // width of 400 with the smallest margins leaves 400 - 56 - 76 = 268.
  const plot = Math.max(120, width - left - right)

  // A single point goes in the middle, as the formula would divide 0 by 0. With three points, a
  // left margin of 56 and a plot of 268, the positions are 56, 190 and 324.
  const x = (index: number) => left + (points.length === 1 ? plot / 2 : (index / (points.length - 1)) * plot)
  // In SVG, y grows downwards, so the value is subtracted from the zero line at 256. The maximum
  // ends up at 16 and half of it at 136.
  const y = (value: number) => TOP + PLOT_H - (value / max) * PLOT_H
  // Returns a list and not a joined string, because the area between the lines needs it in both
  // directions: along the income from left to right, then back along the reversed expenses.
  const line = (read: (point: SeriesPoint) => Minor) =>
    points.map((point, index) => `${x(index).toFixed(1)},${y(read(point)).toFixed(1)}`)
  const income = line((point) => point.income)
  const expense = line((point) => point.expense)
  const names = points.map(({ label }) => label)

  // The centre of the two end labels when they are too close together. The upper bound of 256 - 7
  // = 249 keeps the lower label from sinking below the zero line.
  const middle = Math.min((y(last.income) + y(last.expense)) / 2, y(0) - LINE / 2)
  const apart = Math.abs(y(last.income) - y(last.expense)) >= LINE
  // -1 is upwards, so the larger total gets the upper label. If both are equal, it is the income.
  const sign = last.income >= last.expense ? -1 : 1
  // Labels far enough apart stay at the ends of their lines. For ends at 100 and 106, the middle
  // is 103 and the labels move to 96 and 110, exactly `LINE` apart.
  const endY = (value: Minor, side: number) => (apart ? y(value) : middle + (side * LINE) / 2)

  // Finds the point nearest to the pointer. With 5 points and a plot of 400, a pointer 130 px into
  // the plot gives 130 / 400 * 4 = 1.3, so index 1. The SVG also reports the pointer over its
  // margins, where the result would be out of range without the clamping.
  const point = (event: PointerEvent<SVGSVGElement>) => {
    const from = event.currentTarget.getBoundingClientRect().left + left
    const index = Math.round(((event.clientX - from) / plot) * (points.length - 1))
    setHovered(Math.min(Math.max(index, 0), points.length - 1))
  }
  // Other keys return before `preventDefault`, so Tab and the like keep working. The first press
  // of the right arrow starts at the first point, the left arrow at the last. After that, the
  // selection stops at either end and does not wrap around.
  const handleKey = (event: KeyboardEvent) => {
    const delta = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
    if (!delta) return
    event.preventDefault()
    const next = hovered === null ? (delta > 0 ? 0 : points.length - 1) : hovered + delta
    setHovered(Math.min(Math.max(next, 0), points.length - 1))
  }
  const shown = hovered === null ? undefined : points[hovered]
  // The 0 is never drawn, as the guide line and the read-out appear only if `shown` exists.
  const at = shown && hovered !== null ? x(hovered) : 0

  // Later SVG elements cover earlier ones, so the order matters: grid, area, lines, marks, then
  // the hovered point and the end labels. `touch-none` keeps a finger on the chart from scrolling
  // the page, and `onPointerDown` lets a tap select a point without any movement.
  return (
    <figure>
      <figcaption className="mb-2 flex flex-wrap items-center gap-x-4 gap-y-1 text-label text-soft-foreground">
        <Key label="Money in" income />
        <Key label="Money out" />
        <span className="ml-auto text-muted-foreground">{caption}</span>
      </figcaption>
      <div ref={box} className="relative">
        <svg
          role="img"
          aria-label={`Cumulative money in and money out. Money in ${formatMoney(last.income, currency)}, money out ${formatMoney(last.expense, currency)}.`}
          tabIndex={0}
          width="100%"
          height={TOP + PLOT_H + BOTTOM}
          className="block touch-none rounded-control tabular-nums focus-ring"
          onPointerMove={point}
          onPointerDown={point}
          onPointerLeave={() => setHovered(null)}
          onKeyDown={handleKey}
          onBlur={() => setHovered(null)}
        >
          {levels.map((level, index) => (
            <g key={level}>
              <line
                x1={left}
                x2={left + plot}
                y1={y(level)}
                y2={y(level)}
                stroke={level === 0 ? 'var(--border-strong)' : 'var(--border)'}
              />
              {(level === 0 || largest > 0) && texts[index] !== texts[index - 1] && (
                <text
                  x={left - 8}
                  y={y(level) + 4}
                  textAnchor="end"
                  fontSize={10}
                  fill="var(--muted-foreground)"
                >
                  {texts[index]}
                </text>
              )}
            </g>
          ))}
          {spacedLabels(names, labelEvery(names.length, plot), plot).map(
            (label, index) =>
              label && (
                <text
                  key={index}
                  x={x(index)}
                  y={TOP + PLOT_H + 16}
                  textAnchor="middle"
                  fontSize={10}
                  fill="var(--muted-foreground)"
                >
                  {label}
                </text>
              ),
          )}
          <polygon
            points={[...income, ...expense.toReversed()].join(' ')}
            fill={last.income >= last.expense ? IN : OUT}
            opacity={0.1}
          />
          {[
            { color: OUT, line: expense },
            { color: IN, line: income },
          ].map(({ color, line: places }) => (
            <polyline
              key={color}
              points={places.join(' ')}
              fill="none"
              stroke={color}
              strokeWidth={2}
              strokeLinejoin="round"
              strokeLinecap="round"
            />
          ))}
          {points.length <= MAX_MARKED &&
            points.map((each, index) => (
              <Marks key={each.key} x={x(index)} income={y(each.income)} expense={y(each.expense)} />
            ))}
          {shown && (
            <>
              <line
                x1={at}
                x2={at}
                y1={TOP}
                y2={TOP + PLOT_H}
                stroke="var(--muted-foreground)"
                opacity={0.5}
              />
              <Marks x={at} income={y(shown.income)} expense={y(shown.expense)} strong />
            </>
          )}
          <EndLabel x={x(points.length - 1) + 8} y={endY(last.income, sign)} color={IN} text={ends[0]} />
          <EndLabel x={x(points.length - 1) + 8} y={endY(last.expense, -sign)} color={OUT} text={ends[1]} />
        </svg>
        {shown && hovered !== null && (
          <ReadOut point={shown} currency={currency} x={at} onLeft={hovered > points.length / 2} />
        )}
      </div>
      <Values points={points} currency={currency} caption={caption} />
    </figure>
  )
}

/**
 * Round for income and square for expenses, like the shapes in `Marks`; they should change
 * together.
 */
function Key({ label, income = false }: { label: string; income?: boolean }) {
  return (
    <span className="flex items-center gap-1.5">
      <span className={cx('size-2', income ? 'rounded-pill bg-success-text' : 'bg-danger-text')} />
      {label}
    </span>
  )
}

/**
 * The coordinates are px from `x` and `y`, not amounts.
 */
interface MarksProps {
  x: number
  income: number
  expense: number
  strong?: boolean
}

/** The marks also differ in shape, for users who can't tell the colours apart. */
function Marks({ x, income, expense, strong = false }: MarksProps) {
  const side = strong ? 8 : 7
  // The outline in the colour of the card separates the stronger mark from the lines beneath it.
  const edge = strong ? { stroke: 'var(--card)', strokeWidth: 2 } : {}
  return (
    <>
      <rect x={x - side / 2} y={expense - side / 2} width={side} height={side} fill={OUT} {...edge} />
      <circle cx={x} cy={income} r={strong ? 4.5 : 4} fill={IN} {...edge} />
    </>
  )
}

interface EndLabelProps {
  x: number
  y: number
  color: string
  text: string | undefined
}

/**
 * Shifting the text down by 4 roughly centres it on `y`, which is otherwise its baseline.
 * `paintOrder` puts the outline behind the letters, so they stay readable over a line without
 * getting thinner.
 */
function EndLabel({ x, y, color, text }: EndLabelProps) {
  return (
    <text
      x={x}
      y={y + 4}
      fill={color}
      fontSize={11}
      fontWeight={500}
      stroke="var(--card)"
      strokeWidth={3}
      paintOrder="stroke"
    >
      {text}
    </text>
  )
}

interface ReadOutProps {
  point: SeriesPoint
  currency: Currency
  x: number
  /** Shown to the left of the point, where there is more room. */
  onLeft: boolean
}

/**
 * The box ignores the pointer. Otherwise it could slip under it, trigger `onPointerLeave` on the
 * SVG and make itself vanish.
 */
function ReadOut({ point, currency, x, onLeft }: ReadOutProps) {
  const { full, income, expense, ownIncome, ownExpense } = point
  const money = (amount: Minor) => formatMoney(amount, currency)
  // An amount of 0 leaves `false` in the list, which is filtered out below. With expenses only,
  // just the negative amount appears; with neither, the whole line is omitted.
  const own = [ownIncome > 0 && `+${money(ownIncome)}`, ownExpense > 0 && `−${money(ownExpense)}`]
  return (
    <div
      aria-hidden
      className={cx(
        'pointer-events-none absolute top-1 min-w-40 rounded-control bg-popover px-3 py-2 text-label whitespace-nowrap shadow-menu ring-1 ring-border',
        onLeft && '-translate-x-full',
      )}
      style={{ left: x }}
    >
      <p className="font-medium">{full}</p>
      <ReadOutRow color="bg-success-text" label="In, so far" value={money(income)} />
      <ReadOutRow color="bg-danger-text" label="Out, so far" value={money(expense)} />
      {own.some(Boolean) && (
        <p className="mt-1.5 border-t border-border pt-1.5 text-soft-foreground tabular-nums">
          {own.filter(Boolean).join(' ')}
          <span className="text-muted-foreground"> on the day</span>
        </p>
      )}
    </div>
  )
}

function ReadOutRow({ color, label, value }: { color: string; label: string; value: string }) {
  return (
    <p className="flex items-center gap-2">
      <span className={cx('size-2 rounded-pill', color)} />
      <span className="flex-1 pr-4 text-muted-foreground">{label}</span>
      <span className="font-medium tabular-nums">{value}</span>
    </p>
  )
}

/** The same values as a table for screen readers, with a row for each step at which something has changed. */
function Values({ points, currency, caption }: CashflowChartProps) {
  // A skipped step has the same totals as the one before it, so no value is lost.
  return (
    // A table is never narrower than its text, so it needs this wrapper. On a phone, it would widen the page.
    <div className="sr-only">
      <table>
        <caption>{caption}</caption>
        <thead>
          <tr>
            <th>When</th>
            <th>Money in, so far</th>
            <th>Money out, so far</th>
          </tr>
        </thead>
        <tbody>
          {points
            .filter(({ ownIncome, ownExpense }) => ownIncome + ownExpense > 0)
            .map(({ key, full, income, expense }) => (
              <tr key={key}>
                <th>{full}</th>
                <td>{formatMoney(income, currency)}</td>
                <td>{formatMoney(expense, currency)}</td>
              </tr>
            ))}
        </tbody>
      </table>
    </div>
  )
}
