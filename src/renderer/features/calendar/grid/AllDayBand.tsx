import { cx } from '@/lib/cx'
import { EventChip } from '../EventChip'
import type { EventTools } from '../eventTools'
import type { Bar } from '../layout'

const ROW = 26
const MAX_ROWS = 3

/** The height in px. If there are more rows than fit, the band scrolls. */
export const bandHeight = (rows: number) => Math.min(rows, MAX_ROWS) * ROW

interface AllDayBandProps {
  days: readonly string[]
  bars: readonly Bar[]
  rows: number
  /** The `grid-template-columns` of the days. */
  template: string
  tools: EventTools
  selectedId: string | null
}

/** The all-day events, below the names of the days. */
export function AllDayBand({ days, bars, rows, template, tools, selectedId }: AllDayBandProps) {
  const scrolls = rows > MAX_ROWS
  const part = (count: number) => `${(count / days.length) * 100}cqw`
  return (
    <div className="flex" style={{ height: bandHeight(rows) }}>
      <div className="sticky left-0 z-2 w-15 shrink-0 bg-card pr-2 text-right text-[10px]/6.5 text-muted-foreground">
        All-day
      </div>
      <div className="@container min-w-0 flex-1">
        <div
          data-lenis-prevent={scrolls || undefined}
          className={cx('h-full', scrolls && 'overflow-y-auto overscroll-contain')}
        >
          {/*
           * As wide as the columns below. The scroll bar covers a part of the last day, and the band does not scroll
           * sideways.
           */}
          <div className={cx(scrolls && 'overflow-x-clip')}>
            <div
              className="grid w-[100cqw]"
              style={{ gridTemplateColumns: template, gridTemplateRows: `repeat(${rows}, ${ROW}px)` }}
            >
              {days.map((day, index) => (
                <button
                  key={day}
                  type="button"
                  aria-label={`Add an all-day event on ${day}`}
                  disabled={!tools.canCreate}
                  onClick={() => tools.onCreate({ day, allDay: true })}
                  className="border-l border-border focus-ring -outline-offset-2 enabled:cursor-cell"
                  style={{ gridColumn: index + 1, gridRow: '1 / -1' }}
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
                  className={cx(
                    'mx-0.5 h-5.5 w-auto scroll-ml-15.5 self-center text-label',
                    scrolls && to === days.length - 1 && 'mr-3',
                  )}
                  style={{
                    gridColumn: `${from + 1} / ${to + 2}`,
                    gridRow: row + 1,
                    // Keeps the title in view when the grid is scrolled sideways.
                    paddingLeft: `calc(6px + clamp(0px, var(--aside) - ${part(from)}, ${part(to + 1 - from)} - 40px))`,
                  }}
                />
              ))}
            </div>
          </div>
        </div>
      </div>
    </div>
  )
}
