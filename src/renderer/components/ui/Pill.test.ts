/*
 * Checks how many pills a row shows, including the space kept for the counter.
 */
import { expect, test } from 'vitest'
import { fitCount } from './Pill'

// 60 + 4 + 50 is exactly 114, so 113 already hides the second pill.
test.each([
  { widths: [60, 50], room: 114, shown: 2 },
  { widths: [60, 50], room: 113, shown: 1 },
  { widths: [60, 50, 40], room: 120, shown: 1 },
  { widths: [300, 50], room: 100, shown: 1 },
  { widths: [60, 50], room: 0, shown: 2 },
  { widths: [], room: 100, shown: 0 },
])('a row of $room px shows $shown of the pills with widths $widths', ({ widths, room, shown }) => {
  expect(fitCount(widths, room)).toBe(shown)
})
