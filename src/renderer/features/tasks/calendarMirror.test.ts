/*
 * Checks how an event is created for a task, and which patch brings it back in line with that task
 * later. The current day is an argument of both functions, so a test moves to another day by
 * passing another string. A null patch means that nothing has to be written.
 */
import { expect, test } from 'vitest'
import { emptyEvent, type CalendarEvent } from '@/features/calendar/model'
import { eventPatch, eventFor } from './calendarMirror'
import { emptyTask } from './model'

const TODAY = '2026-03-10'

test('a new event has the title of its task, and without a due date it moves to today until the task is done', () => {
  const task = emptyTask({ id: 't1', title: ' ', dueDate: null })
  const event = eventFor(task, 'page', TODAY)
  expect(event).toMatchObject({
    title: 'Untitled task',
    allDay: true,
    start: TODAY,
    end: TODAY,
    taskId: 't1',
  })
  expect(eventPatch(event, task, TODAY)).toBeNull()
  const tomorrow = '2026-03-11'
  // The title still matches, so only the days are in the patch.
  expect(eventPatch(event, task, tomorrow)).toEqual({ start: tomorrow, end: tomorrow })
  // A finished task takes the start of its event as its day, which leaves a difference of 0 days.
  expect(eventPatch(event, { ...task, status: 'done' }, tomorrow)).toBeNull()
  // In another time zone, it may still be the day before.
  expect(eventPatch({ ...event, start: tomorrow, end: tomorrow }, task, TODAY)).toBeNull()
})

test.each<[string, Partial<CalendarEvent>, Partial<CalendarEvent>]>([
  [
    'an all-day event moves to the due date, and becomes one day long',
    { allDay: true, start: '2026-03-10', end: '2026-03-12' },
    { start: '2026-03-20', end: '2026-03-20' },
  ],
  [
    'a timed event keeps its times, also across midnight',
    { start: '2026-03-10T22:00', end: '2026-03-11T01:30' },
    { start: '2026-03-20T22:00', end: '2026-03-21T01:30' },
  ],
  [
    'a title that was changed on the calendar is replaced by that of the task',
    { start: '2026-03-20T09:00', end: '2026-03-20T10:00', title: 'Other' },
    { title: 'Plan' },
  ],
])('%s', (_, event, patch) => {
  // The first two events start ten days before this due date, so the end of the timed one goes
  // from the 11th to the 21st.
  const task = emptyTask({ title: 'Plan', dueDate: '2026-03-20' })
  expect(eventPatch({ ...emptyEvent(), title: 'Plan', ...event }, task, TODAY)).toEqual(patch)
})
