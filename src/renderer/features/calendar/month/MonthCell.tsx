import { cx } from '@/lib/cx'
import { formatDate } from '@/lib/dates'
import type { EventTools } from '../eventTools'
import { touchesDay } from '../layout'
import type { CalendarEvent } from '../model'
import { DayOverflow } from './DayOverflow'

interface MonthCellProps {
  day: string
  /** Whether the day belongs to a neighbouring month. */
  outside: boolean
  isToday: boolean
  /** Whether the Tab key stops at this day. It stops at only one day of the month. */
  isStop: boolean
  /** How many events of the day do not fit. */
  more: number
  /** All events of the week. */
  events: readonly CalendarEvent[]
  tools: EventTools
  selectedId: string | null
}

export function MonthCell(props: MonthCellProps) {
  const { day, outside, isToday, isStop, more, events, tools, selectedId } = props
  return (
    <div
      onDoubleClick={() => tools.canCreate && tools.onCreate({ day, allDay: true })}
      className={cx(
        'relative min-w-0 not-first:border-l not-first:border-border',
        outside && 'bg-background',
      )}
    >
      <button
        type="button"
        data-day={day}
        tabIndex={isStop ? 0 : -1}
        title={`Open ${formatDate(day, 'd MMMM yyyy')}`}
        aria-current={isToday ? 'date' : undefined}
        onClick={() => tools.onOpenDay(day)}
        onDoubleClick={(event) => event.stopPropagation()}
        className={cx(
          'absolute top-0.5 left-1 grid size-5.5 place-items-center rounded-pill text-label font-medium tabular-nums focus-ring -outline-offset-1 transition-colors',
          isToday ? 'bg-primary text-primary-foreground' : 'hover:bg-fill-2',
          outside && !isToday && 'text-muted-foreground',
        )}
      >
        {Number(day.slice(8))}
      </button>
      {more > 0 && (
        <DayOverflow
          day={day}
          count={more}
          events={events.filter((event) => touchesDay(event, day))}
          tools={tools}
          selectedId={selectedId}
        />
      )}
    </div>
  )
}
