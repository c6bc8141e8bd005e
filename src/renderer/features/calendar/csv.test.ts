/*
 * These tests import CSV text with the default settings and compare the events that come out, once
 * after a full export. Each import is merged into an empty list, so every row comes back as a new
 * event. They fix how headings, dates, reminders and the all-day answer are read, and when a whole
 * file is refused.
 */
import { expect, test } from 'vitest'
import { eventsFromCsv, eventsToCsv } from './csv'
import { emptyEvent } from './model'
import { load } from './settings'

const settings = load(undefined)
const read = (...lines: string[]) => eventsFromCsv(lines.join('\n'), settings).mergeInto([])

test('events stay the same when they are exported and imported again', () => {
  const event = {
    ...emptyEvent({ day: '2026-05-01', calendarId: 'work', reminders: [10080, 10] }),
    title: 'Ünï, "x"',
  }
  // This one covers the all-day path: its dates have no time, and its end lies two days after its
  // start.
  const trip = { ...emptyEvent({ day: '2026-05-01', allDay: true }), end: '2026-05-03', location: 'Sea' }
  const text = eventsToCsv([event, trip], settings)
  expect(text).toContain('2026-05-01 09:00')
  expect(text).toContain('7 days before; 10 minutes before')
  // The id and the creation time are made anew by the import, so only their type can be compared.
  const own = { id: expect.any(String) as string, createdAt: expect.any(String) as string }
  expect(eventsFromCsv(text, settings).mergeInto([])).toEqual([
    { ...event, ...own },
    { ...trip, ...own },
  ])
})

// "Event" and "When" stand in for Title and Start, and "WORK" matches despite its case. "soon" is
// dropped without losing its neighbours, 2 hrs become 2 × 60 = 120, and the unknown calendar
// "Gone" falls back to the default one.
test('reads files of other programs', () => {
  expect(
    read(
      'Event,When,All-day,Calendar,Reminder',
      'Call,2026-05-04 9:30,,WORK,on time; soon; 2 hrs; 1 week before',
      'Trip,2026-05-04 09:00,yes,Gone,',
    ),
  ).toMatchObject([
    {
      title: 'Call',
      start: '2026-05-04T09:30',
      end: '2026-05-04T09:30',
      calendarId: 'work',
      reminders: [0, 120, 10080],
    },
    { title: 'Trip', start: '2026-05-04', allDay: true, calendarId: 'personal', reminders: [] },
  ])
})

test('an event without a time is an all-day event, unless the file says otherwise', () => {
  const events = read(
    'Title,Start,End,All day',
    'Birthday,4.5.2026,,',
    'Fair,4.5.2026,2026-05-06 18:00,',
    'Talk,4.5.2026 9:00,,',
    'Odd,4.5.2026,,No',
  )
  expect(events.map(({ allDay, start, end }) => [allDay, start, end])).toEqual([
    [true, '2026-05-04', '2026-05-04'],
    [true, '2026-05-04', '2026-05-06'],
    [false, '2026-05-04T09:00', '2026-05-04T09:00'],
    [false, '2026-05-04', '2026-05-04'],
  ])
})

// Seconds and the UTC offset are dropped and the clock time is kept, so 09:30+02:00 stays 09:30.
test.each([
  ['2026-05-04 9:30', '2026-05-04T09:30'],
  ['2026-05-04 7:05:00', '2026-05-04T07:05'],
  ['2026-05-04 9:30 PM', '2026-05-04T21:30'],
  ['2026-05-04T09:30:00+02:00', '2026-05-04T09:30'],
  ['2026-05-04', '2026-05-04'],
])('the start %s is read as %s', (cell, start) => {
  expect(read('Start', cell)[0]?.start).toBe(start)
})

// One bad row refuses the whole file: "A" has a valid date, but "B" still makes the import throw.
test.each([
  ['Title,Start', 'That file has no rows in it.'],
  ['Title,End\nA,2026-05-04', 'That file has no Start column, so there is nothing to place on a calendar.'],
  ['Title,Start\nA,2026-05-04\nB,tomorrow', '“B” has no readable date.'],
])('a file without valid events is refused: %j', (text, message) => {
  expect(() => read(text)).toThrow(message)
})
