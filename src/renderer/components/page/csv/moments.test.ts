/*
 * Checks `momentReader` first with a single cell as its own column, then with whole columns, where
 * one unambiguous cell can settle how the other slashed dates are read.
 */
import { expect, test } from 'vitest'
import { momentReader } from './moments'

/**
 * A two-digit year becomes the nearest full year, so the expected values follow the clock and stay
 * right in later years.
 */
const year = new Date().getFullYear()
const short = String(year % 100).padStart(2, '0')

test.each([
  ['2026-03-31', '2026-03-31'],
  ['2026/3/1', '2026-03-01'],
  ['2026. 03. 31.', '2026-03-31'],
  ['2026年3月31日', '2026-03-31'],
  ['20260331', '2026-03-31'],
  ['31.03.2026', '2026-03-31'],
  ['1. 3. 2026', '2026-03-01'],
  [`31.3.${short}`, `${year}-03-31`],
  ['31-Mar-2026', '2026-03-31'],
  ['Tuesday, March 31st, 2026', '2026-03-31'],
  ['Di., 31.03.2026 14:05', '2026-03-31T14:05'],
  ['Tue 3/31/2026', '2026-03-31'],
  ['Tue Mar 31 2026 14:05:00 GMT+0200 (Central European Summer Time)', '2026-03-31T14:05'],
  ['2026-03-31T14:05:09.123Z', '2026-03-31T14:05'],
  ['31.03.2026, 7:05', '2026-03-31T07:05'],
  ['31.3.2026 7.05', '2026-03-31T07:05'],
  ['2026-03-31 9:30:00 PM', '2026-03-31T21:30'],
  ['3/3/2026 9 p. m.', '2026-03-03T21:00'],
  ['3/4/2026', null],
  ['26-03-31', null],
  ['31.04.2026', null],
  ['Mar 2026', null],
  ['31 March', null],
  ['46112', null],
  ['tomorrow', null],
  ['', null],
])('reads "%s" as %s', (text, day) => {
  expect(momentReader([text])(text)).toBe(day)
})

// "3/31" has no reading with the day first, so it makes 3/4 the fourth of March. Contradicting
// cells void every slashed date, but dotted ones stay readable.
test.each([
  ['the month first', ['3/4/2026', `3/31/${short} 10:00`], ['2026-03-04', `${year}-03-31T10:00`]],
  ['the day first', ['3/4/2026', '31-03-2026', '2/2/2026'], ['2026-04-03', '2026-03-31', '2026-02-02']],
  ['both orders', ['3/4/2026', '3/31/2026', '31/3/2026', '1.4.2026'], [null, null, null, '2026-04-01']],
])('reads a column with %s', (_, cells, days) => {
  expect(cells.map(momentReader(cells))).toEqual(days)
})
