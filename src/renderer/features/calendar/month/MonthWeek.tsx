/*
 * Draws one week of the month grid in two layers. The lower layer is a row of day cells. The upper
 * one holds the event chips, which can span several days. The week's events are picked and sorted,
 * then `packBars` gives each a row and a column range. Bars in rows that fit become chips, and the
 * rest are only counted in the cells they cross.
 */
import { EventChip } from '../EventChip'
import type { EventTools } from '../eventTools'
import { packBars, touchesDay } from '../layout'
import { minutesOf, type CalendarEvent } from '../model'
import { MonthCell } from './MonthCell'

/**
 * Heights in pixels: of a row of chips, of the date above the chips and of the space kept below
 * them. At a height of 142, `rowsIn` gives (142 - 24 - 18) / 20 = 5 rows, and a very low week
 * still gets 1.
 */
const CHIP = 20
const DATE = 24
const MORE = 18

/** How many rows of chips fit into a week of this height. */
export const rowsIn = (height: number) => Math.max(1, Math.floor((height - DATE - MORE) / CHIP))

/** Sorts all-day events first, and the others by time. */
function chipOrder(a: CalendarEvent, b: CalendarEvent): number {
  if (a.allDay !== b.allDay) return a.allDay ? -1 : 1
  // Events that start at the same minute are ordered by title.
  return minutesOf(a.start) - minutesOf(b.start) || a.title.localeCompare(b.title)
}

interface MonthWeekProps {
  week: readonly string[]
  /** "yyyy-MM" */
  month: string
  today: string
  /** The day at which the Tab key stops. */
  stop: string
  /** How many rows of chips fit. */
  maxRows: number
  events: readonly CalendarEvent[]
  tools: EventTools
  selectedId: string | null
}

export function MonthWeek({ week, month, today, stop, maxRows, events, tools, selectedId }: MonthWeekProps) {
  // `filter` makes a new array, so sorting it leaves the `events` prop as it was.
  const own = events.filter((event) => week.some((day) => touchesDay(event, day))).sort(chipOrder)
  const { bars } = packBars(own, week)
  // Rows count from 0: with `maxRows` 3, rows 0 to 2 are drawn. `from` and `to` are both
  // inclusive, so a hidden bar from 1 to 3 adds one to `more` in three cells. A visible one gets
  // the grid columns 2 / 5, as grid lines count from 1 and the end line is exclusive.
  const hidden = bars.filter(({ row }) => row >= maxRows)
  return (
    <div className="relative grid min-h-0 grid-cols-7 not-first:border-t not-first:border-border">
      {week.map((day, index) => (
        <MonthCell
          key={day}
          day={day}
          outside={!day.startsWith(month)}
          isToday={day === today}
          isStop={day === stop}
          more={hidden.filter(({ from, to }) => from <= index && index <= to).length}
          events={own}
          tools={tools}
          selectedId={selectedId}
        />
      ))}
      <div
        className="pointer-events-none absolute inset-x-0 grid grid-cols-7"
        style={{ top: DATE, gridAutoRows: CHIP }}
      >
        {bars
          .filter(({ row }) => row < maxRows)
          .map(({ event, row, from, to, ...marks }) => (
            <EventChip
              {...marks}
              key={tools.keyOf(event.id)}
              event={event}
              tools={tools}
              selected={event.id === selectedId}
              filled={event.allDay || to > from}
              className="pointer-events-auto mx-1 w-auto self-center max-md:mx-0.5"
              style={{ gridColumn: `${from + 1} / ${to + 2}`, gridRow: row + 1 }}
            />
          ))}
      </div>
    </div>
  )
}
