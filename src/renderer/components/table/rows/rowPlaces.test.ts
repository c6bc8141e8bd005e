import { expect, test } from 'vitest'
import { placeRows, rowAt, sizeOf, startOf, totalHeight } from './rowPlaces'

test('rows stand below each other, with the lines that belong to them', () => {
  const rows = [{ id: 'a' }, { id: 'b' }, { id: 'c' }]
  const places = placeRows(rows, 50, ({ id }) => (id === 'b' ? 80 : 0))
  expect(rows.map((_, index) => [startOf(places, index), sizeOf(places, index)])).toEqual([
    [0, 50],
    [50, 130],
    [180, 50],
  ])
  expect(totalHeight(places)).toBe(230)
  // Over the lines under b there is no row, and none above or below the table.
  expect([-1, 0, 49, 50, 99, 100, 179, 180, 229, 230].map((y) => rowAt(places, y))).toEqual([
    -1, 0, 0, 1, 1, -1, -1, 2, 2, -1,
  ])
  expect(rowAt(placeRows([], 50), 0)).toBe(-1)
})
