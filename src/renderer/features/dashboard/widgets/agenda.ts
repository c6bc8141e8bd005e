import {
  byStart,
  daySlice,
  eventsByDay,
  rangeDays,
  type CalendarEvent,
  type CalendarView,
  type DaySlice,
} from '@/features/calendar/model'
import { isHidden, type CalendarSettings } from '@/features/calendar/settings'

interface DayHeading {
  id: string
  day: string
}

export interface AgendaEvent extends DayHeading {
  event: CalendarEvent
  /** The part of the event on this day; null for an all-day event. */
  slice: Pick<DaySlice, 'from' | 'to'> | null
  past: boolean
  now: boolean
}

type AgendaRow = DayHeading | AgendaEvent

export const isEvent = (row: AgendaRow): row is AgendaEvent => 'event' in row

interface AgendaOptions {
  view: CalendarView
  today: string
  /** The current time, in minutes since midnight. */
  minute: number
  weekStartsOn: number
}

/** At least this many rows are listed, even if their events are past. */
const MIN_ROWS = 5

/** Lists the events of a day, a week or a month. Past events at the top are left out. */
export function agendaOf(
  events: readonly CalendarEvent[],
  { hidden, showWeekends }: Pick<CalendarSettings, 'hidden' | 'showWeekends'>,
  { view, today, minute, weekStartsOn }: AgendaOptions,
): { rows: readonly AgendaRow[]; upcoming: number } {
  const byDay = eventsByDay(events.filter((event) => !isHidden(event, hidden)))
  const all = rangeDays(view, today, { weekStartsOn, showWeekends }).flatMap((day): AgendaRow[] => {
    const onDay = byDay.get(day) ?? []
    if (onDay.length === 0) return []
    const timed = onDay.filter(({ allDay }) => !allDay).sort(byStart)
    const rows = [...onDay.filter(({ allDay }) => allDay), ...timed].map((event): AgendaEvent => {
      const slice = event.allDay ? null : daySlice(event, day)
      const timedToday = day === today ? slice : null
      return {
        id: `${day} ${event.id}`,
        day,
        event,
        slice,
        past: day < today || (timedToday !== null && timedToday.to <= minute),
        now: timedToday !== null && timedToday.from <= minute && minute < timedToday.to,
      }
    })
    return view === 'day' ? rows : [{ id: day, day }, ...rows]
  })

  const isUpcoming = (row: AgendaRow) => isEvent(row) && !row.past
  const first = Math.max(0, Math.min(all.findIndex(isUpcoming), all.length - MIN_ROWS))
  const rows = all.slice(first)
  const [top] = rows
  if (view !== 'day' && top && isEvent(top)) rows.unshift({ id: top.day, day: top.day })
  return { rows, upcoming: all.filter(isUpcoming).length }
}
