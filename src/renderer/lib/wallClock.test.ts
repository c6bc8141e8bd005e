/*
 * Checks the conversion between instants and the user's clock in both directions, around a new
 * year, a change of clocks and an unknown zone.
 */
import { afterEach, expect, test } from 'vitest'
import { epochOf, todayISO } from './dates'
import { resetSettings, updateSettings } from './settings/appSettings'
import { wallClock, zoneOffset } from './wallClock'

afterEach(resetSettings)

test.each([
  ['Asia/Tokyo', '2026-12-31T16:30:00Z', '2027-01-01T01:30', 540],
  ['America/St_Johns', '2027-01-01T02:10:59Z', '2026-12-31T22:40', -210],
  ['Europe/Berlin', '2027-03-28T00:59:00Z', '2027-03-28T01:59', 60],
  ['Europe/Berlin', '2027-03-28T01:00:00Z', '2027-03-28T03:00', 120],
])('in %s, %s is %s', (timeZone, instant, moment, offset) => {
  updateSettings({ timeZone })
  expect(wallClock(new Date(instant))).toBe(moment)
  // The clock shows no seconds, so for St. John's the difference is -210.98 minutes, which
  // rounding up turns into -210.
  expect(zoneOffset(Date.parse(instant))).toBe(offset)
  expect(epochOf(moment)).toBe(Date.parse(`${instant.slice(0, 16)}Z`))
})

test('a time that is skipped when the clocks change becomes one hour later', () => {
  updateSettings({ timeZone: 'Europe/Berlin' })
  // 02:30 doesn't exist on this day. 01:30 UTC is shown as 03:30, since summer time began at 01:00
  // UTC.
  expect(epochOf('2027-03-28T02:30')).toBe(Date.parse('2027-03-28T01:30Z'))
})

test('an unknown time zone is replaced by that of the machine', () => {
  const today = todayISO()
  // `Intl.DateTimeFormat` throws for this name; `formatOf` catches that and returns null, so
  // `wallClock` uses the machine's time.
  updateSettings({ timeZone: 'Mars/Olympus' })
  expect(todayISO()).toBe(today)
})
