/*
 * Checks the functions for days and moments in time zones whose clocks change in different ways,
 * then with malformed texts, at the edges of months and in each date format. The time zone is
 * switched through the `TZ` variable of the process, so tests that depend on it call `inZone`
 * first.
 */
import { afterAll, afterEach, describe, expect, it } from 'vitest'
import { resetSettings, updateSettings } from './settings/appSettings'
import * as dates from './dates'

const { env } = (globalThis as unknown as { process: { env: { TZ?: string } } }).process
const home = env.TZ
const inZone = (zone: string) => {
  env.TZ = zone
}
afterAll(() => {
  // Assigning undefined would store the text "undefined", so a variable that was not set has to be
  // deleted.
  if (home === undefined) delete env.TZ
  else env.TZ = home
})

// Their clocks change at two, at midnight, by half an hour or not at all. The last zone once skipped a whole day.
const ZONES = [
  'UTC',
  'Europe/Berlin',
  'America/New_York',
  'America/Santiago',
  'Australia/Lord_Howe',
  'Pacific/Apia',
]

// Several rows cross a change of the clocks, where adding 24 hours per day could miss the date.
// 2011-12-30 did not exist in Apia, but it still counts as a calendar day.
describe.each(ZONES)('in %s', (zone) => {
  it.each([
    ['2026-03-28', 2, '2026-03-30'],
    ['2026-10-26', -2, '2026-10-24'],
    ['2026-03-07', 365, '2027-03-07'],
    ['2024-09-07', 1, '2024-09-08'],
    ['2011-12-29', 2, '2011-12-31'],
    ['2024-02-28', 1, '2024-02-29'],
    ['2026-12-31', 1, '2027-01-01'],
    ['1999-12-31', 20000, '2054-10-03'],
  ])('%s plus %i days is %s', (day, count, result) => {
    inZone(zone)
    expect(dates.addDays(day, count)).toBe(result)
    expect(dates.daysBetween(day, result)).toBe(count)
  })

  it('counts the days until a day at any hour', () => {
    inZone(zone)
    for (const hour of [0, 1, 12, 23]) {
      // Month 2 is March. At 23:59 tomorrow is a minute away and must still count as 1.
      const now = new Date(2026, 2, 8, hour, 59)
      expect(['2026-03-07', '2026-03-08', '2026-03-09'].map((day) => dates.daysUntil(day, now))).toEqual([
        -1, 0, 1,
      ])
      expect(dates.isPastDay('2026-03-07', now)).toBe(true)
      expect(dates.isPastDay('2026-03-08', now)).toBe(false)
    }
  })

  it('parses every day of a year as that day, even if the day has no midnight', () => {
    inZone(zone)
    // 2024 is a leap year, hence 366. In Santiago, 2024-09-08 begins at one o'clock.
    for (const day of dates.daysFrom('2024-01-01', 366))
      expect(dates.asDateOnly(dates.parseDay(day))).toBe(day)
  })
})

it('converts wall-clock times on days when the clocks change', () => {
  inZone('Europe/Berlin')
  // NaN makes `toISOString` throw if the moment is not understood, whereas null would pass as
  // 1970.
  const at = (moment: string) => new Date(dates.epochOf(moment) ?? NaN).toISOString()
  // Berlin is one hour ahead of UTC before the change on this day and two hours after it.
  expect(at('2026-03-29T01:30')).toBe('2026-03-29T00:30:00.000Z')
  expect(at('2026-03-29T09:00')).toBe('2026-03-29T07:00:00.000Z')
  expect(at('2026-10-25T09:00')).toBe('2026-10-25T08:00:00.000Z')
  // A day without a time means its midnight, which is still in summer time here.
  expect(at('2026-10-25')).toBe('2026-10-24T22:00:00.000Z')
})

it('converts a timestamp with a time zone to the local day', () => {
  inZone('America/New_York')
  // New York is four hours behind UTC here, so it is 22:30 on the day before. The last text has no
  // time zone and keeps its day.
  expect(dates.asDateOnly('2026-03-10T02:30:00Z')).toBe('2026-03-09')
  expect(dates.asDateOnly('2026-03-10T02:30:00.123456+00:00')).toBe('2026-03-09')
  expect(dates.asDateOnly('2026-03-10T02:30')).toBe('2026-03-10')
})

// "2026-03-09x" begins with a valid day, so checking the first ten characters is not enough.
it.each(['', 'soon', '2026-02-29', '2026-13-01', '2026-3-9', '2026-03-09x', '20260309', null, undefined])(
  'does not fail for %j, which is not a day',
  (text) => {
    expect(dates.asDateOnly(text)).toBeNull()
    expect(dates.parseDay(text)).toBeNull()
    expect(dates.epochOf(text)).toBeNull()
    expect(dates.formatDayDate(text)).toBe(text ?? '')
    expect(dates.addDays(text ?? '', 1)).toBe(text ?? '')
    expect(dates.startOfWeek(text ?? '', 1)).toBe(text ?? '')
    // Both comparisons are false only for NaN.
    expect(dates.daysUntil(text) < 0 || dates.daysUntil(text) >= 0).toBe(false)
  },
)

it.each([
  ['2026-01-31', 1, '2026-02-28'],
  ['2024-01-31', 1, '2024-02-29'],
  ['2026-03-15', -3, '2025-12-15'],
  ['2024-02-29', 12, '2025-02-28'],
])('%s plus %i months is %s', (day, count, result) => expect(dates.addMonths(day, count)).toBe(result))

it('a month grid has six weeks', () => {
  const sunday = dates.monthGrid('2026-03-17', 0)
  // 2026-03-01 is a Sunday, so this grid begins with the month itself. Weeks from Monday go back
  // six days, and weeks from Saturday one.
  expect([sunday.length, sunday[0], sunday[41]]).toEqual([42, '2026-03-01', '2026-04-11'])
  expect(dates.monthGrid('2026-03-01', 1)[0]).toBe('2026-02-23')
  expect(dates.monthGrid('2026-03-01', 6)[0]).toBe('2026-02-28')
})

// Minute -1 is rounded down to day -1, which leaves minute 1439, or 23:59.
it.each([
  [-1, '2026-03-08T23:59'],
  [0, '2026-03-09T00:00'],
  [545, '2026-03-09T09:05'],
  [1440, '2026-03-10T00:00'],
])('minute %i of a day is %s', (minute, moment) => expect(dates.momentAt('2026-03-09', minute)).toBe(moment))

describe('formatting a day', () => {
  afterEach(resetSettings)
  // An unknown format falls back to "mdy". The short form drops a year at the end, so "iso" keeps
  // its year.
  it.each([
    ['mdy', 'Mar 9, 2026', 'Mon, Mar 9'],
    ['dmy', '9 Mar 2026', 'Mon, 9 Mar'],
    ['iso', '2026-03-09', 'Mon, 2026-03-09'],
    ['unknown', 'Mar 9, 2026', 'Mon, Mar 9'],
  ])('uses the date format of the settings: %s', (dateFormat, text, near) => {
    updateSettings({ dateFormat })
    expect(dates.formatWeekday('2026-03-09')).toBe(near)
    expect(dates.formatDayDate('2026-03-09')).toBe(text)
    expect(dates.formatDayDate('2026-03-09T18:00')).toBe(text)
  })
})
