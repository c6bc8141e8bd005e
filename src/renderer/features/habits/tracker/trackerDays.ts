import { addDays, daysFrom, startOfWeek } from '@/lib/dates'
import type { HistoryRange } from '../settings'

/** How far one page of the tracker leads. */
export const stepOf = (range: HistoryRange) => (range === 'cweek' ? 7 : range)

/** The days that the tracker shows: those up to the anchor, or the calendar week around it. */
export const trackerDays = (anchor: string, range: HistoryRange, weekStartsOn: number) =>
  range === 'cweek'
    ? daysFrom(startOfWeek(anchor, weekStartsOn), 7)
    : daysFrom(addDays(anchor, 1 - range), range)
