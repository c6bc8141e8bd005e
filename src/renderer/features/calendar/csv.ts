/*
 * Turns calendar events into CSV and back, with one column list for both directions so that an
 * exported file can be imported again. On import, the column kinds first turn cells into fields,
 * then `createRow` checks the dates, settles whether the event is all-day and fills the gaps with
 * defaults. All events of one import share a creation time.
 */
import { formatBool, parseBool, parseNumber } from '@/components/page/csv/cells'
import { rowsToCsv, type CsvColumn } from '@/components/page/csv/columns'
import { choice, parsed, text, type CellKind } from '@/components/page/csv/kinds'
import { items } from '@/components/page/csv/items'
import { momentReader } from '@/components/page/csv/moments'
import { rowsFromCsv } from '@/components/page/csv/rowsFromCsv'
import { asDateOnly, dayOf } from '@/lib/dates'
import { emptyEvent, formatReminder, type CalendarEvent } from './model'
import type { CalendarSettings } from './settings'

type CsvSettings = Pick<CalendarSettings, 'calendars'>

/**
 * The reader is built from all cells of the column. A cell it can't read is passed on as it
 * stands, so that `createRow` refuses it by name instead of taking it for an empty one.
 */
const moment: CellKind<string> = {
  write: (value) => value.replace('T', ' '),
  read(cells) {
    const read = momentReader(cells)
    return (cell) => (cell ? (read(cell) ?? cell) : undefined)
  },
}

/** There are no weeks, so a week is written as 7 days. */
const OFFSET_UNITS = [
  ['day', 1440],
  ['hour', 60],
  ['minute', 1],
] as const

/**
 * Returns minutes before the start, or null if the text has no number. "2 hrs" gives 2 × 60 = 120,
 * and a bare "15" counts as minutes.
 */
function readOffset(offset: string): number | null {
  const words = offset.toLowerCase()
  // These phrases have no number, so they must be caught before the count is read.
  if (/at the time|on time|when it starts/.test(words)) return 0
  const count = parseNumber(words)
  const [, length] =
    [['week', 10080] as const, ['hr', 60] as const, ...OFFSET_UNITS].find(([unit]) => words.includes(unit)) ??
    []
  // A count of null or 0 is returned as it is, and the sign of any other count is ignored.
  return count && Math.abs(count) * (length ?? 1)
}

const reminders = items<number>({
  what: 'reminder',
  write: (minutes) => formatReminder(minutes, OFFSET_UNITS),
  reader: () => readOffset,
})

/**
 * Each entry has the exported heading, the field and its kind, then other headings that are
 * accepted on import.
 */
const columnsOf = ({ calendars }: CsvSettings): readonly CsvColumn<CalendarEvent>[] => [
  ['Title', 'title', text, 'event', 'name'],
  ['Calendar', 'calendarId', choice('calendar', calendars)],
  ['All day', 'allDay', parsed('answer', parseBool, undefined, formatBool)],
  ['Start', 'start', moment, 'starts', 'date', 'when'],
  ['End', 'end', moment, 'ends', 'finish'],
  ['Location', 'location', text, 'where'],
  ['Reminders', 'reminders', reminders, 'reminder'],
  ['Notes', 'notes', text, 'description'],
]

export const eventsToCsv = (events: readonly CalendarEvent[], settings: CsvSettings) =>
  rowsToCsv(columnsOf(settings), events)

/** Throws if an event has no date. */
export function eventsFromCsv(file: string, settings: CsvSettings & Pick<CalendarSettings, 'defaults'>) {
  // If the import is sent again after a lost response, the server recognises the events by this time.
  const createdAt = new Date().toISOString()
  const calendarId = settings.defaults.calendarId ?? settings.calendars[0]?.id
  return rowsFromCsv<CalendarEvent>(file, {
    columns: columnsOf(settings),
    needsOneOf: ['Start'],
    aim: 'place on a calendar',
    createRow(fields) {
      // An event without an end ends when it starts.
      const { title, start = '', end = start } = fields
      if (asDateOnly(start) === null || asDateOnly(end) === null)
        throw new Error(`“${title || 'An event'}” has no readable date.`)
      // Without an answer in the file, a start such as "2026-05-04" makes the event all-day, and
      // "2026-05-04T09:00" does not.
      const { allDay = !start.includes('T') } = fields
      // All-day events keep only the days, so an end of "2026-05-06T18:00" becomes "2026-05-06".
      const times = allDay ? { start: dayOf(start), end: dayOf(end) } : { start, end }
      // The order matters: cells replace the defaults, and the adjusted times replace the cells.
      return { ...emptyEvent({ calendarId }), createdAt, ...fields, allDay, ...times }
    },
    identityOf: ({ title, start }) => [title, start],
  })
}
