/*
 * Checks how events are laid out: slices of one day into columns, events into bars on shared rows,
 * the part of an event that falls on a day, and the filter of a view. Short texts and small events
 * go in, and the results are mostly turned back into compact strings, so a failure reads like a
 * small picture of the layout.
 */
import { expect, test } from 'vitest'
import { packBars, packDay, touchesDay, visibleEvents } from './layout'
import { daySlice, emptyEvent, eventsByDay, type CalendarEvent } from './model'

/** "09:00-10:30" */
function slice(text: string) {
  // "09:00-10:30" becomes 540 and 630, in minutes since midnight. The text stays on the slice,
  // because `packDay` sorts its input and the results could not be told apart by position.
  const [from = 0, to = 0] = text.split('-').map((time) => {
    const [hours = 0, minutes = 0] = time.split(':').map(Number)
    return hours * 60 + minutes
  })
  return { text, from, to }
}

// Expected values read "text column/columns", and "+1" means one extra column to the right. In the
// fourth case the longest of the slices that start at 09:00 comes first and takes column 0. The
// slice from 10:00 finds column 1 free, since an end equal to its start does not overlap, and also
// spans column 2. In the chain, the last event shares two columns with the first, although the two
// never meet.
test.each<[string, string[], string[]]>([
  ['one event', ['09:00-10:00'], ['09:00-10:00 0/1']],
  [
    'an event that starts when another one ends',
    ['11:00-12:00', '10:00-11:00'],
    ['10:00-11:00 0/1', '11:00-12:00 0/1'],
  ],
  ['two events at the same time', ['10:00-11:00', '10:00-11:00'], ['10:00-11:00 0/2', '10:00-11:00 1/2']],
  [
    'an event in a column that is free again, with free space to its right',
    ['09:00-10:00', '09:00-12:00', '09:00-10:00', '10:00-11:00'],
    ['09:00-12:00 0/3', '09:00-10:00 1/3', '09:00-10:00 2/3', '10:00-11:00 1/3 +1'],
  ],
  [
    'a chain of events, each of which overlaps the next',
    ['09:00-10:00', '09:30-11:00', '10:00-10:30', '10:45-12:00'],
    ['09:00-10:00 0/2', '09:30-11:00 1/2', '10:00-10:30 0/2', '10:45-12:00 0/2'],
  ],
])('events that overlap are placed side by side: %s', (_, slices, expected) => {
  expect(
    packDay(slices.map(slice)).map(
      ({ text, col, cols, span }) => `${text} ${col}/${cols}${span > 1 ? ` +${span - 1}` : ''}`,
    ),
  ).toEqual(expected)
})

/**
 * A start of ten characters has no time, so it makes an all-day event. `fields` comes last and can
 * override everything else.
 */
const event = (
  title: string,
  start: string,
  end = start,
  fields: Partial<CalendarEvent> = {},
): CalendarEvent => ({
  ...emptyEvent(),
  title,
  start,
  end,
  allDay: start.length === 10,
  ...fields,
})

/**
 * Sunday to Saturday. The `from` and `to` of a bar are indexes into this list.
 */
const WEEK = [
  '2026-03-08',
  '2026-03-09',
  '2026-03-10',
  '2026-03-11',
  '2026-03-12',
  '2026-03-13',
  '2026-03-14',
]

test('events of several days take as few rows as possible', () => {
  const { bars, rows } = packBars(
    [
      event('W', '2026-03-12'),
      event('X', '2026-03-09', '2026-03-11'),
      event('Y', '2026-03-10'),
      event('Z', '2026-03-11', '2026-03-13'),
      event('elsewhere', '2026-03-15'),
      event('long', '2026-03-14', '2026-04-01'),
    ],
    WEEK,
  )
  // X takes row 0 on days 1 to 3. Y meets it on day 2 and Z on day 3, as both ends of a bar count,
  // so these two share row 1. W then fits into row 0 on day 4. The event on the 15th has no day in
  // the list and gets no bar.
  expect(rows).toBe(2)
  expect(bars.map(({ event: { title }, row, from, to }) => `${title} ${row}: ${from}-${to}`)).toEqual([
    'X 0: 1-3',
    'Y 1: 2-2',
    'Z 1: 3-5',
    'W 0: 4-4',
    'long 0: 6-6',
  ])
  expect(bars.at(-1)).toMatchObject({ continuesBefore: false, continuesAfter: true })
})

test('without weekends, an event that goes on over the weekend ends on Friday', () => {
  // The slice leaves Monday to Friday, so Friday the 13th has index 4. The end on Monday the 16th
  // is not in the list, which sets `continuesAfter`.
  const { bars } = packBars([event('trip', '2026-03-13', '2026-03-16')], WEEK.slice(1, 6))
  expect(bars[0]).toMatchObject({ from: 4, to: 4, continuesAfter: true })
})

test('an event over midnight is on both days, and one that ends at midnight only on the first', () => {
  const party = event('party', '2026-03-13T22:00', '2026-03-14T01:00')
  expect(daySlice(party, '2026-03-13')).toMatchObject({ from: 1320, to: 1440, continuesAfter: true })
  expect(daySlice(party, '2026-03-14')).toMatchObject({ from: 0, to: 60, continuesBefore: true })

  // The film ends at 00:00 on the 14th, so `eventsByDay` does not list it there.
  const byDay = eventsByDay([party, event('film', '2026-03-13T22:00', '2026-03-14T00:00')])
  expect(byDay.get('2026-03-14')?.map(({ title }) => title)).toEqual(['party'])
})

test('a view shows the events that are on its days, are not hidden and match the search', () => {
  const all = [
    event('Stand-up', '2026-03-09T09:00', '2026-03-09T09:15', { calendarId: 'work' }),
    event('Swim', '2026-03-10T07:00', '2026-03-10T08:00', { calendarId: 'health' }),
    event('Trip', '2026-03-01', '2026-03-09', { calendarId: 'gone', notes: 'Swimming things' }),
    event('Later', '2026-03-20', '2026-03-20'),
  ]
  // Sorts the titles, so the checks do not depend on the order in which events are found.
  const shown = (hidden: Record<string, boolean>, query: string) =>
    visibleEvents(eventsByDay(all), { days: WEEK, hidden, query })
      .map(({ title }) => title)
      .sort()
  // A query of spaces counts as empty. The trip is on two of the days but is listed once.
  expect(shown({}, '  ')).toEqual(['Stand-up', 'Swim', 'Trip'])
  expect(shown({ work: true, health: false }, '')).toEqual(['Swim', 'Trip'])
  // The query is trimmed and its case ignored. It finds the trip through its notes, while the swim
  // itself is in a hidden calendar.
  expect(shown({ health: true }, ' SWIM')).toEqual(['Trip'])
})

test('an event that ends before it starts shows on its first day', () => {
  const late = event('late', '2026-03-13T14:00', '2026-03-11T15:00')
  expect(['2026-03-11', '2026-03-13'].map((day) => touchesDay(late, day))).toEqual([false, true])
  // The end counts as the start, 14:00 or 840, and the minimum of 15 minutes gives 855.
  expect(daySlice(late, '2026-03-13')).toMatchObject({ from: 840, to: 855, continuesAfter: false })
  const { bars } = packBars([event('trip', '2026-03-13', '2026-02-01')], WEEK)
  expect(bars).toMatchObject([{ continuesBefore: false, continuesAfter: false }])
})
