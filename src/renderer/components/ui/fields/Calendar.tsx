/*
 * Shows a calendar with three views, days, months and years, of which the title button opens the
 * next in turn. All views derive from one date, the first day of the shown month, held by the
 * caller or in local state. The arrows, the month and year cells and the day grid change it
 * through the same `show` function. Choosing a year leads to the months and choosing a month to
 * the days; only a click on a day reports a selection. Dates are strings such as 2026-03-10, so
 * they are compared and sliced as text.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useRef, useState, useSyncExternalStore } from 'react'
import { flushSync } from 'react-dom'
import { IconButton } from '@/components/ui/IconButton'
import { cx } from '@/lib/cx'
import { addMonths, asDateOnly, formatDate, monthGrid, startOfMonth } from '@/lib/dates'
import { getSettings, subscribeSettings } from '@/lib/settings/appSettings'
import { useToday } from '@/lib/useToday'
import { useDayGrid } from './useDayGrid'

export const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const

type Mode = 'days' | 'months' | 'years'

interface CalendarProps {
  /** The selected day, or empty. */
  value?: string | null | undefined
  onSelect: (day: string) => void
  onSelectDouble?: ((day: string) => void) | undefined
  /** Any day of the month to show first. Together with `onMonth` the caller controls the month. */
  month?: string | undefined
  /** Called with the first day of the new month. */
  onMonth?: ((month: string) => void) | undefined
  /** Days that get a dot. */
  marked?: ReadonlySet<string> | undefined
  className?: string | undefined
}

/** A month grid for choosing a day. */
export function Calendar({
  value,
  onSelect,
  onSelectDouble,
  month,
  onMonth,
  marked,
  className,
}: CalendarProps) {
  const today = useToday()
  const selected = asDateOnly(value)
  // This is only the starting month: the selected day wins over `month`, and `month` over today. A
  // later change of `value` does not move the grid to another month.
  const [ownMonth, setOwnMonth] = useState(selected ?? asDateOnly(month) ?? today)
  const [mode, setMode] = useState<Mode>('days')
  const box = useRef<HTMLDivElement>(null)
  // `month` is followed after the first render only if `onMonth` is given too. The result is the
  // first of a month, which the comparisons with `shown` below rely on.
  const shown = startOfMonth((onMonth && month) || ownMonth)
  const show = (day: string) => {
    const next = startOfMonth(day)
    if (onMonth) onMonth(next)
    // The local month is left alone only when the caller passes both props. With `onMonth` alone,
    // the caller is told and the calendar still moves by itself.
    if (!onMonth || month === undefined) setOwnMonth(next)
  }
  /** The pressed cell is removed, so the focus moves to the chosen month or day in the next view. */
  const pick = (first: string, next: Mode) => {
    // React would otherwise render after this handler, and the query below would search the old
    // view.
    flushSync(() => {
      show(first)
      setMode(next)
    })
    // The first selector finds the day that Tab can reach, the second the pressed month or year.
    // Only one view is rendered at a time, so they do not compete.
    box.current?.querySelector<HTMLElement>('[data-day][tabindex="0"], [aria-pressed="true"]')?.focus()
  }
  const year = Number(shown.slice(0, 4))
  // Years come in blocks of twelve that start at a multiple of 12: 2030 % 12 is 2, so the block is
  // 2028 to 2039.
  const decade = year - (year % 12)

  // `step` is in months for each view, since the arrows use `addMonths`: 12 is a year, and 144 is
  // a whole block of twelve years.
  const header = {
    days: {
      title: formatDate(shown, 'MMMM yyyy'),
      unit: 'month',
      step: 1,
      next: 'months',
      tip: 'Pick a month',
    },
    months: { title: String(year), unit: 'year', step: 12, next: 'years', tip: 'Pick a year' },
    years: {
      title: `${decade} – ${decade + 11}`,
      unit: 'years',
      step: 144,
      next: 'days',
      tip: 'Back to days',
    },
  } as const
  const { title, unit, step, next, tip } = header[mode]

  return (
    <div ref={box} className={cx('w-60 select-none', className)}>
      <div className="flex items-center justify-between pb-2">
        <button
          type="button"
          title={tip}
          aria-live="polite"
          onClick={() => setMode(next)}
          className="h-7 rounded-menu px-2 text-small font-semibold focus-ring transition-colors hover:bg-fill-2"
        >
          {title}
        </button>
        <div className="flex">
          <Arrow label={`Previous ${unit}`} onClick={() => show(addMonths(shown, -step))} />
          <Arrow label={`Next ${unit}`} forward onClick={() => show(addMonths(shown, step))} />
        </div>
      </div>
      {mode === 'days' && (
        <Days
          {...{ shown, selected, today, marked, show, onSelectDouble }}
          onSelect={(day) => {
            // The grid also holds days of the neighbouring months. A click on one shows its month
            // before the day is reported.
            if (startOfMonth(day) !== shown) show(day)
            onSelect(day)
          }}
        />
      )}
      {mode === 'months' && (
        <Cells
          cells={Array.from({ length: 12 }, (_, index) => {
            const first = `${shown.slice(0, 4)}-${String(index + 1).padStart(2, '0')}-01`
            return {
              id: first,
              label: formatDate(first, 'MMM'),
              on: first === shown,
              now: first === startOfMonth(today),
            }
          })}
          onPick={(first) => pick(first, 'days')}
        />
      )}
      {mode === 'years' && (
        <Cells
          cells={Array.from({ length: 12 }, (_, index) => {
            // Counting from the shown month keeps the month when the year changes. From May 2030,
            // index 5 is 2033, which is (2028 + 5 - 2030) * 12 = 36 months later, so May 2033.
            const first = addMonths(shown, (decade + index - year) * 12)
            return {
              id: first,
              label: String(decade + index),
              on: decade + index === year,
              now: first.slice(0, 4) === today.slice(0, 4),
            }
          })}
          onPick={(first) => pick(first, 'months')}
        />
      )}
    </div>
  )
}

function Arrow({
  label,
  forward = false,
  onClick,
}: {
  label: string
  forward?: boolean
  onClick: () => void
}) {
  const Chevron = forward ? ChevronRight : ChevronLeft
  return (
    <IconButton size="sm" label={label} title="" onClick={onClick}>
      <Chevron className="size-4" />
    </IconButton>
  )
}

const baseCellStyles =
  'focus-ring relative grid h-8 place-items-center rounded-control text-small transition-colors'
/**
 * A chosen cell looks the same whether or not it is the current one; the ring for today appears
 * only on cells that are not chosen.
 */
const cellStyles = (on: boolean, now: boolean) =>
  on
    ? 'bg-primary font-medium text-primary-foreground hover:bg-primary-hover'
    : cx('hover:bg-fill-2', now && 'font-medium text-primary-strong inset-ring inset-ring-primary')

interface CellsProps {
  cells: { id: string; label: string; on: boolean; now: boolean }[]
  onPick: (id: string) => void
}

/**
 * Serves both the months and the years. `aria-pressed` also matters for the focus, because `pick`
 * finds the chosen cell by it.
 */
function Cells({ cells, onPick }: CellsProps) {
  return (
    <div className="grid grid-cols-3 gap-1">
      {cells.map(({ id, label, on, now }) => (
        <button
          key={id}
          type="button"
          aria-pressed={on}
          onClick={() => onPick(id)}
          className={cx(baseCellStyles, 'h-10', cellStyles(on, now))}
        >
          {label}
        </button>
      ))}
    </div>
  )
}

interface DaysProps {
  shown: string
  selected: string | null
  today: string
  marked: ReadonlySet<string> | undefined
  show: (day: string) => void
  onSelect: (day: string) => void
  onSelectDouble: ((day: string) => void) | undefined
}

function Days({ shown, selected, today, marked, show, onSelect, onSelectDouble }: DaysProps) {
  // The subscription renders an open calendar again when the settings change. The column titles
  // are rotated by the same number as the grid: with 1, the last title is (6 + 1) % 7 = 0, Sunday.
  const { weekStartsOn } = useSyncExternalStore(subscribeSettings, getSettings)
  /** The first click of a double click may change the month, so that the second one is on another day. */
  const clicked = useRef<string | null>(null)
  const days = monthGrid(shown, weekStartsOn)
  const inMonth = (day: string | null) => day !== null && startOfMonth(day) === shown
  // The starting day for the keyboard must lie in the shown month. With 10 March selected, an
  // April grid uses today if that is in April, and otherwise 1 April.
  const home = [selected, today].find(inMonth) ?? shown
  // `stop` is the one day with tab index 0, so the grid is a single stop for Tab. The hook also
  // gets `show`, since the keys can lead out of the rendered days.
  const { stop, keys } = useDayGrid({ days, home, show })

  return (
    <div role="grid" {...keys} aria-label={formatDate(shown, 'MMMM yyyy')}>
      <div role="row" className="grid grid-cols-7 pb-1">
        {WEEKDAYS.map((_, index) => (
          <span key={index} role="columnheader" className="text-center text-label text-muted-foreground">
            {WEEKDAYS[(index + weekStartsOn) % 7]}
          </span>
        ))}
      </div>
      {Array.from({ length: 6 }, (_, week) => (
        <div key={week} role="row" className="grid grid-cols-7">
          {days.slice(week * 7, week * 7 + 7).map((day) => {
            const on = day === selected
            return (
              <div key={day} role="gridcell" aria-selected={on} className="grid justify-items-center">
                <button
                  type="button"
                  data-day={day}
                  aria-label={formatDate(day, 'd MMMM yyyy')}
                  aria-current={day === today ? 'date' : undefined}
                  tabIndex={day === stop ? 0 : -1}
                  onClick={({ detail }) => {
                    // `detail` counts the clicks in a row, so a double click selects once. A click
                    // made by Enter or Space has 0 and passes.
                    if (detail > 1) return
                    // This is stored before `onSelect` can change the month. If 1 April is clicked
                    // in the March grid, the second click may hit another day of the April grid,
                    // but the double click still reports 1 April.
                    clicked.current = day
                    onSelect(day)
                  }}
                  onDoubleClick={() => onSelectDouble?.(clicked.current ?? day)}
                  className={cx(
                    baseCellStyles,
                    'w-full max-w-8 tabular-nums',
                    cellStyles(on, day === today),
                    !on && !inMonth(day) && 'text-muted-foreground',
                  )}
                >
                  {Number(day.slice(8))}
                  {marked?.has(day) && (
                    <span
                      className={cx(
                        'absolute bottom-0.5 size-1 rounded-pill',
                        on ? 'bg-primary-foreground' : 'bg-primary',
                      )}
                    />
                  )}
                </button>
              </div>
            )
          })}
        </div>
      ))}
    </div>
  )
}
