/*
 * Checks the rules for the data of an event: defaults of a new one, repair of times after an edit,
 * reminders, lengths, and the days and titles of each view. Moments and days are plain strings, so
 * most cases compare text. Only the due times of reminders are compared as `Date` objects.
 */
import { expect, test } from 'vitest'
import {
  emptyEvent,
  eventChange,
  eventDays,
  formatDuration,
  formatReminder,
  normalizeEvent,
  normalizeReminders,
  rangeDays,
  rangeTitle,
  reminderAt,
  stepAnchor,
  type CalendarEvent,
} from './model'

const day = '2026-03-10'

// The second case starts at 1410, so the default hour would end at 1470; it is cut to 1439, which
// is 23:59. In the third, the end at 500 is before the start at 600 and becomes 615.
test.each<[string, Parameters<typeof emptyEvent>[0], Partial<CalendarEvent>]>([
  [
    'lasts from nine to ten by default',
    { day },
    { start: `${day}T09:00`, end: `${day}T10:00`, calendarId: 'personal' },
  ],
  ['ends before midnight', { day, startMin: 1410 }, { start: `${day}T23:30`, end: `${day}T23:59` }],
  ['lasts at least 15 minutes', { day, startMin: 600, endMin: 500 }, { end: `${day}T10:15` }],
  [
    'has no times if it is an all-day event',
    { day, allDay: true, calendarId: null },
    { start: day, end: day, calendarId: 'personal' },
  ],
])('a new event %s', (_, fields, expected) => {
  // Compares only the listed fields, as the id depends on the clock and a counter.
  expect(emptyEvent(fields)).toMatchObject(expected)
})

test.each<[string, Partial<CalendarEvent>, string, string]>([
  [
    'days without times get default times',
    { allDay: false, start: day, end: '2026-03-12' },
    `${day}T09:00`,
    '2026-03-12T10:00',
  ],
  ['an all-day event loses its times', { allDay: true }, day, day],
  ['an end before the start moves to the start', { allDay: true, start: day, end: '2026-03-01' }, day, day],
  [
    'an end at the start moves after the start',
    { start: `${day}T23:50`, end: `${day}T23:50` },
    `${day}T23:50`,
    `${day}T23:59`,
  ],
])('an edit leaves valid times: %s', (_, change, start, end) => {
  // Each change is applied to an event from 09:00 to 10:00. In the last case 23:50 plus 15 minutes
  // would pass midnight, so the end stops at 23:59.
  expect(normalizeEvent(change, emptyEvent({ day }))).toMatchObject({ start, end })
})

test('reminders are sorted with the earliest first, and are due in local time', () => {
  // '10' and 10 become the same number and are kept once; negative offsets and text that is not a
  // number are dropped. A larger offset is due earlier, so it comes first.
  expect(normalizeReminders(['10', 10, -5, 'x', 30])).toEqual([30, 10])
  expect(normalizeReminders('soon')).toEqual([])
  // Months of `Date` count from 0, so 2 is March. One day before an all-day event means nine
  // o'clock on the day before.
  expect(reminderAt({ allDay: true, start: day }, 1440)).toEqual(new Date(2026, 2, 9, 9))
  expect(reminderAt({ allDay: false, start: `${day}T00:10` }, 30)).toEqual(new Date(2026, 2, 9, 23, 40))
  expect(reminderAt({ allDay: false, start: 'soon' }, 30).getTime()).toBeNaN()
})

// The list of days stops at 367, but the length still counts all 730. An end before the start
// leaves one day.
test.each<[string, string, number, string]>([
  ['2026-03-10T22:00', '2026-03-11T00:00', 1, '2h'],
  ['2026-03-10T22:00', '2026-03-11T01:30', 2, '3h 30m'],
  ['2026-03-10T09:00', '2026-03-10T09:45', 1, '45m'],
  ['2026-03-10', '2026-03-10', 1, 'All day'],
  ['2026-03-28', '2026-03-30', 3, '3 days'],
  ['2026-01-01', '2027-12-31', 367, '730 days'],
  ['2026-03-10', '2026-03-01', 1, 'All day'],
])('an event from %s to %s is on %i days and has the length "%s"', (start, end, days, length) => {
  const event = { start, end, allDay: start.length === 10 }
  expect(eventDays(event)).toHaveLength(days)
  expect(formatDuration(event)).toBe(length)
})

test('a change contains only the fields that differ', () => {
  const event = emptyEvent({ day })
  expect(eventChange({ title: '' }, event)).toEqual({})
  // Start and end are in the change although the edit did not name them, because they lose their
  // times.
  expect(eventChange({ allDay: true }, event)).toEqual({ allDay: true, start: day, end: day })
})

test('each view has the right days and title', () => {
  const monday = { weekStartsOn: 1 }
  expect(rangeDays('week', '2024-05-05', monday)[0]).toBe('2024-04-29')
  expect(rangeDays('week', '2024-05-05', { ...monday, showWeekends: false })).toHaveLength(5)
  // Six full weeks, even though this month would fit into five.
  expect(rangeDays('month', '2024-09-01')).toHaveLength(42)
  expect(rangeTitle('day', '2024-05-01')).toBe('Wednesday, May 1, 2024')
  expect(rangeTitle('week', '2024-05-08')).toBe('May 5 – 11, 2024')
  expect(rangeTitle('week', '2024-05-01')).toBe('Apr 28 – May 4, 2024')
  expect(rangeTitle('week', '2025-01-01')).toBe('Dec 29, 2024 – Jan 4, 2025')
  // January 31 has no counterpart in February, so the step lands on the last day of that month.
  expect(stepAnchor('month', '2024-01-31', 1)).toBe('2024-02-29')
})

// 90 is not a multiple of 60, so it stays in minutes. Zero needs its own text, since it would
// divide evenly by a week.
test('reminders are written in the largest unit without a remainder', () => {
  expect([0, 10, 90, 1440, 10080].map((minutes) => formatReminder(minutes))).toEqual([
    'At the time',
    '10 minutes before',
    '90 minutes before',
    '1 day before',
    '1 week before',
  ])
})
