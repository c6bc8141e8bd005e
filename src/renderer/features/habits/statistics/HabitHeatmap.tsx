/*
 * Draws a grid of days, coloured by the share of what was due that got done. The number of weeks
 * decides between two forms: rows of days in order, or a column for each week with weekday letters
 * and month names. The layout functions turn the measured width into a cell size, which reaches
 * the cells through CSS variables. Scores come from the caller, one day at a time.
 */
import type { CSSProperties, ReactNode } from 'react'
import { useScrollToEnd } from '@/components/table/useScrollToEnd'
import { addDays, daysFrom, formatDate, formatShortDay, formatWeekday, startOfWeek } from '@/lib/dates'
import { useMeasuredWidth } from '@/lib/useMeasured'
import type { Score } from '../model'
import {
  CALENDAR_WEEKS,
  calendarLayout,
  flowLayout,
  levelInk,
  levelOf,
  LEVELS,
  monthChange,
  WEEKDAYS_WIDTH,
} from './heatmap'

interface HeatCellProps {
  day: string
  today: string
  score: Score
}

/** One day. Its size comes from the CSS variables of the map. */
function HeatCell({ day, today, score: { done, due, fraction } }: HeatCellProps) {
  // Compares the days as text, which needs a format that sorts by date. Today itself does not
  // count as future.
  const isFuture = day > today
  // Future days and days with nothing due get a border instead of a colour, so neither looks like
  // a missed day.
  const blank = isFuture || due === 0
  const summary = isFuture ? 'still to come' : due === 0 ? 'nothing was due' : `${done} of ${due} logged`
  return (
    <span
      title={`${formatWeekday(day)} — ${summary}`}
      className="block size-(--cell) rounded-(--radius) data-ahead:opacity-50 data-blank:border data-blank:border-border"
      data-blank={blank || undefined}
      data-ahead={isFuture || undefined}
      style={blank ? undefined : { background: levelInk(levelOf(fraction)) }}
    />
  )
}

interface HabitHeatmapProps {
  scoreFor: (day: string) => Score
  today: string
  weeks?: number | undefined
  weekStartsOn?: number | undefined
  /** The dates of the period. */
  caption?: string | undefined
}

/** Shows each day in a colour for what was done, as a share of what was due. */
export function HabitHeatmap({ scoreFor, today, weeks = 13, weekStartsOn = 1, caption }: HabitHeatmapProps) {
  const [box, width] = useMeasuredWidth()
  // Starts at the beginning of a week and ends with the current one: 13 weeks go back 84 days from
  // the start of this week and make 91 days.
  const first = addDays(startOfWeek(today, weekStartsOn), -7 * (weeks - 1))
  const days = daysFrom(first, 7 * weeks)
  // The rows stop at today. The calendar uses all of `days`, because its columns need whole weeks.
  const past = days.filter((day) => day <= today)
  const calendar = weeks >= CALENDAR_WEEKS
  useScrollToEnd(box, `${weeks} weeks to ${today}`)
  // In order, 88 days on 600 px become 5 rows of up to 18 cells, each about 29 px wide. By
  // weekday, 53 weeks on 1000 px get cells of 15 px with a gap of 2.
  const { columns, cell, gap } = calendar ? calendarLayout(width, weeks) : flowLayout(width, past.length)
  const size = {
    '--cell': `${cell}px`,
    '--radius': `${Math.max(2, Math.round(cell / 6))}px`,
    gap,
  } as CSSProperties
  // Sets the key itself, since both forms pass this function straight to map.
  const cellOf = (day: string) => <HeatCell key={day} day={day} today={today} score={scoreFor(day)} />

  return (
    <>
      <header className="mb-2.5 flex flex-wrap items-baseline justify-between gap-x-4">
        <h3 className="font-display text-card">Every day, {calendar ? 'by weekday' : 'in order'}</h3>
        <span className="text-small text-muted-foreground">{caption}</span>
      </header>
      <div ref={box} className="overflow-x-auto">
        {calendar ? (
          <ByWeekday days={days} gap={gap} size={size}>
            {cellOf}
          </ByWeekday>
        ) : (
          <div className="mx-auto w-max">
            <div className="grid" style={{ ...size, gridTemplateColumns: `repeat(${columns}, var(--cell))` }}>
              {past.map(cellOf)}
            </div>
            <div className="mt-1.5 flex justify-between text-label text-muted-foreground">
              <span>{formatShortDay(first)}</span>
              <span>Today</span>
            </div>
          </div>
        )}
      </div>
      <footer className="mt-2 flex items-center justify-end gap-1.5 text-label text-muted-foreground">
        Less
        {LEVELS.map(({ label }, level) => (
          <span
            key={label}
            title={label}
            className="size-3 rounded-[3px]"
            style={{ background: levelInk(level) }}
          />
        ))}
        More
      </footer>
    </>
  )
}

interface ByWeekdayProps {
  /** Whole weeks. */
  days: readonly string[]
  /**
   * Also contained in `size`, but needed as a number to work out the width and the top padding of
   * the letters.
   */
  gap: number
  size: CSSProperties
  children: (day: string) => ReactNode
}

/** A column for each week, with the names of the months above. */
function ByWeekday({ days, gap, size, children }: ByWeekdayProps) {
  // Relies on a length divisible by 7: 371 days give 53 weeks, while the days of an incomplete
  // week would be dropped.
  const weeks = Array.from({ length: days.length / 7 }, (_, week) => days.slice(7 * week, 7 * week + 7))
  // The letters start 12 px plus one gap down, the height of the month names, so they line up with
  // their rows. The names have no width of their own and may run over the next columns without
  // widening theirs.
  return (
    <div className="mx-auto flex w-max text-tiny text-muted-foreground" style={size}>
      <div className="flex flex-col" style={{ gap, width: WEEKDAYS_WIDTH - gap, paddingTop: 12 + gap }}>
        {weeks[0]?.map((day) => (
          <span key={day} className="h-(--cell) leading-(--cell)">
            {formatDate(day, 'EEEEE')}
          </span>
        ))}
      </div>
      {weeks.map((week, index) => (
        <div key={week[0]} className="flex flex-col" style={{ gap }}>
          <span className="h-3 w-0 leading-3 whitespace-nowrap">{monthChange(weeks, index)}</span>
          {week.map(children)}
        </div>
      ))}
    </div>
  )
}
