import { expect, test } from 'vitest'
import { load, withCalendars } from './settings'

test('deleting a hidden calendar leaves its events in sight and new ones with a calendar', () => {
  const before = { ...load(null), hidden: { personal: true, work: true } }
  const after = withCalendars(
    before,
    before.calendars.filter(({ id }) => id !== 'personal'),
  )
  expect(after.hidden).toEqual({ work: true })
  expect(after.defaults.calendarId).toBe('work')
})
