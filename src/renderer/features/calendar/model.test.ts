import { expect, test } from 'vitest'
import { emptyEvent, normalizeEvent, normalizeReminders, reminderAt, type CalendarEvent } from './model'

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
