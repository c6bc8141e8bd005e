/*
 * Checks how typed times become minutes since midnight and how minutes become text, by fixed
 * examples and by a round trip through a whole day. The clock setting is reset after each test,
 * since the last one changes it.
 */
import { afterEach, expect, it } from 'vitest'
import { resetSettings, updateSettings } from './settings/appSettings'
import { formatTime, minutesIn, parseTime } from './time'

// A bare hour from 1 to 7 means the evening: "730" splits into 7 and 30, so (7 + 12) * 60 + 30 =
// 1170, while the zero in "0730" keeps it at 450.
it.each([
  ['9', 540],
  ['8', 480],
  ['7', 1140],
  ['07', 420],
  ['7:30', 1170],
  ['07:30', 450],
  ['730', 1170],
  ['0730', 450],
  ['1430', 870],
  ['19:30', 1170],
  ['3pm', 900],
  ['3 PM', 900],
  ['3 p.m.', 900],
  ['3.p.m.', 900],
  ['3.30 pm', 930],
  ['3:', 900],
  ['7am', 420],
  ['12pm', 720],
  ['12am', 0],
  ['13pm', 780],
  ['0', 0],
  ['24', 0],
  ['24:30', 30],
  [':30', 30],
  ['12:60', null],
  ['25', null],
  ['123:45', null],
  ['pm', null],
  ['noon', null],
  ['  ', null],
  [undefined, null],
])('reads %j as %j', (text, minutes) => expect(parseTime(text)).toBe(minutes))

it('parses every time that it formats, on both clocks', () => {
  for (let minutes = 0; minutes < 1440; minutes++) {
    // Morning hours survive because one clock writes "07:00" and the other "7 AM"; a plain "7:00"
    // would come back as 1140.
    for (const hour12 of [true, false]) expect(parseTime(formatTime(minutes, hour12))).toBe(minutes)
  }
})

it.each([
  [0, '00:00', '12 AM'],
  [30, '00:30', '12:30 AM'],
  [545, '09:05', '9:05 AM'],
  [720, '12:00', '12 PM'],
  [1439, '23:59', '11:59 PM'],
  [1440, '00:00', '12 AM'],
  ['2025-03-04T19:05', '19:05', '7:05 PM'],
  ['2025-03-04', '00:00', '12 AM'],
])('formats %j as %s or %s', (value, long, short) => {
  expect([formatTime(value, false), formatTime(value, true)]).toEqual([long, short])
})

afterEach(resetSettings)
it('uses the current clock setting', () => {
  expect(formatTime(1170)).toBe('7:30 PM')
  updateSettings({ hour12: false })
  expect(formatTime(1170)).toBe('19:30')
  expect(minutesIn('2025-03-04T08:15')).toBe(495)
})
