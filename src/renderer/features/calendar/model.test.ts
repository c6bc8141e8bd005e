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

test.each<[string, Parameters<typeof emptyEvent>[0], Partial<CalendarEvent>]>([
  ['an hour from nine', { day }, { start: `${day}T09:00`, end: `${day}T10:00`, calendarId: 'personal' }],
  ['never past midnight', { day, startMin: 1410 }, { start: `${day}T23:30`, end: `${day}T23:59` }],
  ['never under 15 minutes', { day, startMin: 600, endMin: 500 }, { end: `${day}T10:15` }],
  [
    'a day for an all-day event',
    { day, allDay: true, calendarId: null },
    { start: day, end: day, calendarId: 'personal' },
  ],
])('a new event takes %s', (_, fields, expected) => {
  expect(emptyEvent(fields)).toMatchObject(expected)
})

test.each<[string, Partial<CalendarEvent>, string, string]>([
  [
    'three days become timed',
    { allDay: false, start: day, end: '2026-03-12' },
    `${day}T09:00`,
    '2026-03-12T10:00',
  ],
  ['an all-day event loses its times', { allDay: true }, day, day],
  ['an end before the start follows it', { allDay: true, start: day, end: '2026-03-01' }, day, day],
  [
    'an end at the start moves on',
    { start: `${day}T23:50`, end: `${day}T23:50` },
    `${day}T23:50`,
    `${day}T23:59`,
  ],
])('an edited event keeps its form: %s', (_, change, start, end) => {
  expect(normalizeEvent(change, emptyEvent({ day }))).toMatchObject({ start, end })
})

test('reminders are offsets, the earliest first, on the clock here', () => {
  expect(normalizeReminders(['10', 10, -5, 'x', 30])).toEqual([30, 10])
  expect(normalizeReminders('soon')).toEqual([])
  expect(reminderAt({ allDay: true, start: day }, 1440)).toEqual(new Date(2026, 2, 9, 9))
  expect(reminderAt({ allDay: false, start: `${day}T00:10` }, 30)).toEqual(new Date(2026, 2, 9, 23, 40))
  expect(reminderAt({ allDay: false, start: 'soon' }, 30).getTime()).toBeNaN()
})

test.each<[string, string, number, string]>([
  ['2026-03-10T22:00', '2026-03-11T00:00', 1, '2h'],
  ['2026-03-10T22:00', '2026-03-11T01:30', 2, '3h 30m'],
  ['2026-03-10T09:00', '2026-03-10T09:45', 1, '45m'],
  ['2026-03-10', '2026-03-10', 1, 'All day'],
  ['2026-03-28', '2026-03-30', 3, '3 days'],
  ['2026-01-01', '2027-12-31', 367, '730 days'],
  ['2026-03-10', '2026-03-01', 1, 'All day'],
])('an event from %s to %s takes %i days', (start, end, days, length) => {
  const event = { start, end, allDay: start.length === 10 }
  expect(eventDays(event)).toHaveLength(days)
  expect(formatDuration(event)).toBe(length)
})

test('an edit names only what it changes', () => {
  const event = emptyEvent({ day })
  expect(eventChange({ title: '' }, event)).toEqual({})
  expect(eventChange({ allDay: true }, event)).toEqual({ allDay: true, start: day, end: day })
})

test('views know their days and their names', () => {
  const monday = { weekStartsOn: 1 }
  expect(rangeDays('week', '2024-05-05', monday)[0]).toBe('2024-04-29')
  expect(rangeDays('week', '2024-05-05', { ...monday, showWeekends: false })).toHaveLength(5)
  expect(rangeDays('month', '2024-09-01')).toHaveLength(42)
  expect(rangeTitle('day', '2024-05-01')).toBe('Wednesday, May 1, 2024')
  expect(rangeTitle('week', '2024-05-08')).toBe('May 5 – 11, 2024')
  expect(rangeTitle('week', '2024-05-01')).toBe('Apr 28 – May 4, 2024')
  expect(rangeTitle('week', '2025-01-01')).toBe('Dec 29, 2024 – Jan 4, 2025')
  expect(stepAnchor('month', '2024-01-31', 1)).toBe('2024-02-29')
})

test('reminders are named in their largest unit', () => {
  expect([0, 10, 90, 1440, 10080].map((minutes) => formatReminder(minutes))).toEqual([
    'At the time',
    '10 minutes before',
    '90 minutes before',
    '1 day before',
    '1 week before',
  ])
})
