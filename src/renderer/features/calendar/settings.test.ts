/*
 * Checks how the calendar settings behave when calendars are deleted, renamed and added. The tests
 * start from `load(null)`, which gives the four default calendars, and run the settings through
 * the same pure functions as the app.
 */
import { expect, test } from 'vitest'
import { load, suggestLabel, addCalendar, replaceCalendars, type CalendarSettings } from './settings'

test('deleting a hidden calendar shows its events, and new events get another calendar', () => {
  const before = { ...load(null), hidden: { personal: true, work: true } }
  const after = replaceCalendars(
    before,
    before.calendars.filter(({ id }) => id !== 'personal'),
  )
  // The entry of the deleted calendar is gone, and that of work is untouched.
  expect(after.hidden).toEqual({ work: true })
  expect(after.defaults.calendarId).toBe('work')
})

/**
 * Deletes the calendars with these ids in one step, through `replaceCalendars`, so that they are
 * remembered as former ones.
 */
const without = (settings: CalendarSettings, ...ids: string[]) =>
  replaceCalendars(
    settings,
    settings.calendars.filter(({ id }) => !ids.includes(id)),
  )
const renamed = (settings: CalendarSettings, id: string, label: string) => ({
  ...settings,
  calendars: settings.calendars.map((each) => (each.id === id ? { ...each, label } : each)),
})

test('a new calendar gets the events of a deleted one only if it has the last name of that one', () => {
  // Work is deleted under its last name, Studio. Personal and social remain, which is why
  // `slice(2)` below leaves only the added ids.
  const settings = without(renamed(load(null), 'work', 'Studio'), 'work', 'health')
  const ids = (...labels: string[]) =>
    labels
      .reduce(addCalendar, settings)
      .calendars.map(({ id }) => id)
      .slice(2)
  // "studio" finds the former Studio and gets its id, work. "Work" matches no former name, and as
  // the id work is taken, it becomes work-2.
  expect(ids('Health', 'studio', 'Work')).toEqual(['health', 'work', 'work-2'])
  expect(ids('Work', 'Kids', 'kids')).toEqual(['work-2', 'kids'])
})

test('after all calendars were deleted, new events go into the next one that is created', () => {
  const empty = without(load(null), 'personal', 'work', 'health', 'social')
  expect(empty.defaults.calendarId).toBeNull()
  expect(addCalendar(empty, 'Kids').defaults.calendarId).toBe('kids')
})

test('the name suggested for a new calendar has never been used before', () => {
  const settings = without(addCalendar(load(null), 'Calendar 5'), 'calendar-5')
  // Four calendars are left, so the count begins at 5, which the deleted one has used.
  expect(suggestLabel(settings, [])).toBe('Calendar 6')
  expect(suggestLabel(load(null), [{ calendarId: 'calendar-5' }, { calendarId: null }])).toBe('Calendar 6')
  expect(suggestLabel(load(null), [])).toBe('Calendar 5')
})
