import { dayOf } from '@/lib/dates'
import { endOf, eventDays, type CalendarEvent, type DaySlice, type EventsByDay } from './model'
import { isHidden, type CalendarSettings } from './settings'

/** Computes where events are shown, without rendering anything. */

interface Visible {
  days: readonly string[]
  /** Calendars that are not shown. */
  hidden: CalendarSettings['hidden']
  query: string
}

export function visibleEvents(byDay: EventsByDay, { days, hidden, query }: Visible): CalendarEvent[] {
  const text = query.trim().toLowerCase()
  const matches = ({ title, location, notes }: CalendarEvent) =>
    `${title} ${location} ${notes}`.toLowerCase().includes(text)
  return [...new Set(days.flatMap((day) => byDay.get(day) ?? []))].filter(
    (event) => !isHidden(event, hidden) && (text === '' || matches(event)),
  )
}

/**
 * Whether the event has a part in the column of this day. One that ends at midnight has a short part on the next day,
 * too.
 */
export const touchesDay = (event: Pick<CalendarEvent, 'start' | 'end'>, day: string): boolean =>
  dayOf(event.start) <= day && day <= dayOf(endOf(event))

/** A slice with its column, the number of columns that share the width of the day, and how many of them it takes. */
export type Packed<Slice> = Slice & { col: number; cols: number; span: number }

type Span = Pick<DaySlice, 'from' | 'to'>

const overlap = (a: Span, b: Span) => a.from < b.to && b.from < a.to

/** Puts overlapping slices of one day side by side. Each one also takes the free columns to its right. */
export function packDay<Slice extends Span>(slices: readonly Slice[]): Packed<Slice>[] {
  const clusters: Slice[][] = []
  let end = -1
  for (const slice of slices.toSorted((a, b) => a.from - b.from || b.to - a.to)) {
    if (slice.from >= end) clusters.push([])
    clusters.at(-1)?.push(slice)
    end = Math.max(end, slice.to)
  }
  return clusters.flatMap(packCluster)
}

function packCluster<Slice extends Span>(cluster: readonly Slice[]): Packed<Slice>[] {
  const columns: Slice[][] = []
  const placed = cluster.map((slice) => {
    const free = columns.findIndex((column) => (column.at(-1)?.to ?? 0) <= slice.from)
    const col = free < 0 ? columns.length : free
    ;(columns[col] ??= []).push(slice)
    return { slice, col }
  })
  return placed.map(({ slice, col }) => {
    const blocked = columns.findIndex(
      (column, index) => index > col && column.some((other) => overlap(other, slice)),
    )
    const cols = columns.length
    return { ...slice, col, cols, span: (blocked < 0 ? cols : blocked) - col }
  })
}

/** An event as a bar. `from` and `to` are the indexes of its first and last day in the list of days. */
export interface Bar {
  event: CalendarEvent
  row: number
  from: number
  to: number
  continuesBefore: boolean
  continuesAfter: boolean
}

/** Packs events as bars into as few rows as possible. */
export function packBars(
  events: readonly CalendarEvent[],
  days: readonly string[],
): { bars: Bar[]; rows: number } {
  const indexes = new Map(days.map((day, index) => [day, index]))
  const rows: Bar[][] = []
  const ordered = events
    .map((event) => ({ event, covered: eventDays(event) }))
    .sort((a, b) =>
      a.event.start === b.event.start
        ? b.covered.length - a.covered.length
        : a.event.start < b.event.start
          ? -1
          : 1,
    )
  const bars = ordered.flatMap(({ event, covered }) => {
    const shown = covered.flatMap((day) => indexes.get(day) ?? [])
    const [from, to] = [shown[0], shown.at(-1)]
    if (from === undefined || to === undefined) return []
    const free = rows.findIndex((row) => row.every((other) => other.to < from || to < other.from))
    const bar = {
      event,
      row: free < 0 ? rows.length : free,
      from,
      to,
      continuesBefore: !indexes.has(dayOf(event.start)),
      continuesAfter: !indexes.has(dayOf(endOf(event))),
    }
    ;(rows[bar.row] ??= []).push(bar)
    return [bar]
  })
  return { bars, rows: rows.length }
}
