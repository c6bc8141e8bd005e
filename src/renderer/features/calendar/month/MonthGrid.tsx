/*
 * Renders a month as a row of weekday names above equally high weeks. The measured height of the
 * weeks decides how many rows of events each one may show, with an estimate until there is a
 * measurement. Today, the tab stop and the selection are passed down to every week.
 */
import { WEEKDAYS } from '@/components/ui/fields/Calendar'
import { useDayGrid } from '@/components/ui/fields/useDayGrid'
import { weekdayOf } from '@/lib/dates'
import { useToday } from '@/lib/useToday'
import { useMeasuredHeight } from '@/lib/useMeasured'
import type { EventTools } from '../eventTools'
import type { CalendarEvent } from '../model'
import { MonthWeek, rowsIn } from './MonthWeek'

interface MonthGridProps {
  /**
   * A day "yyyy-MM-dd"; its first seven characters tell the weeks which month is shown.
   */
  anchor: string
  /** Six weeks. */
  days: readonly string[]
  events: readonly CalendarEvent[]
  tools: EventTools
  selectedId: string | null
}

/**
 * An estimated height for the first render. If it is right, the weeks need not render again after they are measured.
 */
const likelyHeight = () => Math.min(Math.max(innerHeight - 80, 544), 1152) - 35

/** A month with the days around it. */
export function MonthGrid({ anchor, days, events, tools, selectedId }: MonthGridProps) {
  const today = useToday()
  const { stop, keys } = useDayGrid({ days, home: anchor })
  const [box, height] = useMeasuredHeight()
  // 42 days give six weeks. The length must be a multiple of 7, or the days left over are dropped.
  const weeks = Array.from({ length: days.length / 7 }, (_, week) => days.slice(week * 7, week * 7 + 7))
  // The clamp in the class has the same limits as `likelyHeight` at 16 pixels per rem: 34rem is
  // 544 and 72rem is 1152. Change them together, or the estimate will be off.
  return (
    <div
      data-month
      className="flex h-[clamp(34rem,calc(100dvh-5rem),72rem)] flex-col overflow-hidden rounded-card border border-border bg-card select-none"
    >
      <div className="grid grid-cols-7 border-b border-border">
        {days.slice(0, 7).map((day) => (
          <span key={day} className="py-2 text-center text-label font-medium text-muted-foreground">
            {WEEKDAYS[weekdayOf(day)]}
          </span>
        ))}
      </div>
      <div ref={box} {...keys} className="grid min-h-0 flex-1 auto-rows-fr">
        {weeks.map((week) => (
          <MonthWeek
            key={week[0]}
            week={week}
            month={anchor.slice(0, 7)}
            today={today}
            stop={stop}
            maxRows={rowsIn((height || likelyHeight()) / weeks.length)}
            events={events}
            tools={tools}
            selectedId={selectedId}
          />
        ))}
      </div>
    </div>
  )
}
