/*
 * Checks step, number of steps and unit together by joining the tick labels of each axis into one
 * string.
 */
import { expect, it } from 'vitest'
import { niceAxis, tickLabel } from './axis'

// For 150, both 4 × 45 and 3 × 60 reach 180, and the whole hours win.
it.each([
  [0, '0 15m 30m 45m 60m'],
  [80, '0 20m 40m 60m 80m'],
  [90, '0 30m 60m 90m'],
  [121, '0 45m 90m 135m'],
  [150, '0 1h 2h 3h'],
  [200, '0 1h 2h 3h 4h'],
  [250, '0 1.5h 3h 4.5h'],
  [3000, '0 13h 26h 39h 52h'],
])('an axis for up to %i minutes has the labels %s', (peak, labels) => {
  const axis = niceAxis(peak)
  const ticks = Array.from({ length: axis.ticks + 1 }, (_, tick) => tickLabel(tick * axis.step, axis))
  expect(ticks.join(' ')).toBe(labels)
})
