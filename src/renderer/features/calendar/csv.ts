import {
  formatBool,
  joinList,
  labelOf,
  matchOption,
  parseBool,
  parseCsvObjects,
  parseNumber,
  splitList,
  toCsv,
  type CsvValue,
} from '@/components/page/csv'
import { asDateOnly, dayOf, momentAt } from '@/lib/dates'
import { parseTime } from '@/lib/time'
import { emptyEvent, formatReminder, type CalendarEvent } from './model'
import type { CalendarSettings } from './settings'

type Page = Pick<CalendarSettings, 'calendars' | 'defaults'>

const writeMoment = (moment: string) => moment.replace('T', ' ')

/** Spreadsheets also write "2026-05-04 9:30" and "2026-05-04 9:30:00 PM". */
function readMoment(cell: string): string {
  const [, day = cell, time = ''] = /^(\S{10})[T\s]+(.*)$/.exec(cell) ?? []
  // A single digit would be taken for an hour as people say it.
  const minutes = parseTime(time.replace(/^\d:/, '0$&'))
  return minutes === null ? day : momentAt(day, minutes)
}

/** Weeks are written in days. */
const OFFSET_UNITS = [
  ['day', 1440],
  ['hour', 60],
  ['minute', 1],
] as const

function readOffset(text: string): number | null {
  const words = text.toLowerCase()
  if (/at the time|on time|when it starts/.test(words)) return 0
  const count = parseNumber(words)
  return count && count * (words.includes('day') ? 1440 : /hour|hr/.test(words) ? 60 : 1)
}

/** What each column of an events file holds. */
const EVENT_COLUMNS: readonly (readonly [
  header: string,
  write: (event: CalendarEvent, page: Pick<Page, 'calendars'>) => CsvValue,
])[] = [
  ['Title', (event) => event.title],
  ['Calendar', (event, { calendars }) => labelOf(event.calendarId, calendars)],
  ['All day', (event) => formatBool(event.allDay)],
  ['Start', (event) => writeMoment(event.start)],
  ['End', (event) => writeMoment(event.end)],
  ['Location', (event) => event.location],
  ['Reminders', (event) => joinList(event.reminders.map((minutes) => formatReminder(minutes, OFFSET_UNITS)))],
  ['Notes', (event) => event.notes],
]

export const eventsToCsv = (events: readonly CalendarEvent[], page: Pick<Page, 'calendars'>): string =>
  toCsv(
    EVENT_COLUMNS.map(([header]) => header),
    events.map((event) => EVENT_COLUMNS.map(([, write]) => write(event, page))),
  )

/** Throws with a message for the user when the file holds no events, or one without a day. */
export function eventsFromCsv(text: string, { calendars, defaults }: Page): CalendarEvent[] {
  const { rows, has, lookup } = parseCsvObjects(text)
  if (rows.length === 0) throw new Error('That file has no rows in it.')
  if (!has('start', 'starts', 'date', 'when'))
    throw new Error('That file has no Start column, so there is nothing to place on a calendar.')

  const now = new Date().toISOString()
  const fallback = defaults.calendarId ?? calendars[0]?.id ?? 'personal'
  return rows.map((row) => {
    const read = (...names: string[]) => lookup(row, ...names)
    const allDay = parseBool(read('all day'))
    const start = readMoment(read('start', 'starts', 'date', 'when'))
    const end = readMoment(read('end', 'ends', 'finish')) || start
    const title = read('title', 'event', 'name')
    if (asDateOnly(start) === null || asDateOnly(end) === null)
      throw new Error(`“${title || 'An event'}” has no readable date.`)
    return {
      ...emptyEvent({ calendarId: matchOption(read('calendar'), calendars, fallback) }),
      title,
      allDay,
      start: allDay ? dayOf(start) : start,
      end: allDay ? dayOf(end) : end,
      location: read('location', 'where'),
      reminders: splitList(read('reminders', 'reminder')).flatMap((item) => readOffset(item) ?? []),
      notes: read('notes', 'description'),
      // By it they are known again when the file is sent once more, after an answer that was lost.
      createdAt: now,
    }
  })
}
