/*
 * Checks how the road map is fitted into a width and how its rows add up to a height.
 */
import { expect, it } from 'vitest'
import { chainMetrics, trackHeight, trackWidth } from './track'

it.each([
  [0, 4, 168, 28],
  [300, 2, 168, 28],
  [416, 2, 168, 28],
  [500, 2, 182, 84],
  [612, 3, 168, 28],
  [700, 3, 168, 72],
  [800, 3, 193.33, 84],
  [808, 4, 168, 28],
  [1000, 4, 174, 84],
])('fits the road map into %i px', (width, cols, node, connector) => {
  // At 500 px, the track has 448, of which 84 are spare: the connector takes 56, and each node 14.
  const metrics = chainMetrics(width)
  expect(metrics.cols).toBe(cols)
  expect(metrics.node).toBeCloseTo(node, 2)
  expect(metrics.connector).toBeCloseTo(connector, 2)
  // Narrower tracks keep their minimum of 364 px.
  if (width >= 416) expect(trackWidth(metrics)).toBeCloseTo(width - 52)
})

it('computes the height of the road map from its rows', () => {
  expect(trackHeight(4, { cols: 4 })).toBe(40)
  expect(trackHeight(5, { cols: 4 })).toBe(96)
})
