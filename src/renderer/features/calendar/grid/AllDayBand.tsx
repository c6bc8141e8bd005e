import { EventChip } from '../EventChip'
import type { EventTools } from '../eventTools'
import type { Bar } from '../layout'

const ROW = 26
const MOST_ROWS = 3

interface AllDayBandProps {
  days: readonly string[]
  bars: readonly Bar[]
  rows: number
  /** The grid's columns. */
  template: string
  tools: EventTools
  selectedId: string | null
}

/** The events without a time, under the names of the days. */
export function AllDayBand({ days, bars, rows, template, tools, selectedId }: AllDayBandProps) {
  return (
    <div
      data-lenis-prevent
      className="grid overflow-x-hidden overflow-y-auto overscroll-contain"
      style={{
        gridTemplateColumns: template,
        gridTemplateRows: `repeat(${rows}, ${ROW}px)`,
        maxHeight: MOST_ROWS * ROW,
      }}
    >
      <div
        className="sticky top-0 left-0 z-1 grid h-6.5 items-center bg-card pr-2 text-right text-[10px] text-muted-foreground"
        style={{ gridColumn: 1, gridRow: 1 }}
      >
        All-day
      </div>
      {days.map((day, place) => (
        <button
          key={day}
          type="button"
          aria-label={`Add an all-day event on ${day}`}
          disabled={!tools.canCreate}
          onClick={() => tools.onCreate({ day, allDay: true })}
          className="border-l border-border focus-ring -outline-offset-2 enabled:cursor-cell"
          style={{ gridColumn: place + 2, gridRow: '1 / -1' }}
        />
      ))}
      {bars.map(({ event, row, from, to, ...marks }) => (
        <EventChip
          {...marks}
          key={tools.keyOf(event.id)}
          filled
          event={event}
          tools={tools}
          selected={event.id === selectedId}
          className="mx-0.5 h-5.5 w-auto self-center text-label"
          style={{ gridColumn: `${from + 2} / ${to + 3}`, gridRow: row + 1 }}
        />
      ))}
    </div>
  )
}
