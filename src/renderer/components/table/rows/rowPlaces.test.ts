/*
 * Checks the arithmetic of row positions with plain numbers, without rendering anything.
 */
import { expect, test } from 'vitest'
import { placeRows, rowAt, rowsToRender, sizeOf, startOf, totalHeight } from './rowPlaces'

test('rows are placed below each other, including the lines below a row', () => {
  const rows = [{ id: 'a' }, { id: 'b' }, { id: 'c' }]
  // Only b has lines: it starts at 50 and takes 50 + 80 px, so c starts at 180.
  const places = placeRows(rows, 50, ({ id }) => (id === 'b' ? 80 : 0))
  expect(rows.map((_, index) => [startOf(places, index), sizeOf(places, index)])).toEqual([
    [0, 50],
    [50, 130],
    [180, 50],
  ])
  expect(totalHeight(places)).toBe(230)
  // There is no row at the lines below b, nor above or below the table.
  expect([-1, 0, 49, 50, 99, 100, 179, 180, 229, 230].map((y) => rowAt(places, y))).toEqual([
    -1, 0, 0, 1, 1, -1, -1, 2, 2, -1,
  ])
  // The search returns index 0 even for an empty table, so `rowAt` has to check for rows itself.
  expect(rowAt(placeRows([], 50), 0)).toBe(-1)
})

test.each([
  { top: 0, extraIds: [null], from: 0, to: 8 },
  { top: 1000, extraIds: [null, 'r15', 'gone'], from: 14, to: 28 },
  { top: 4990, extraIds: [], from: 93, to: 99 },
])('rows $from to $to are rendered after scrolling by $top px', ({ top, extraIds, from, to }) => {
  const places = placeRows(
    Array.from({ length: 100 }, (_, index) => ({ id: `r${index}` })),
    50,
  )
  // A view of three rows. At 1000 px it shows rows 20 to 22, and six more on each side make 14 to
  // 28. r15 is already among them and an unknown id is ignored, so neither adds a row.
  const rendered = rowsToRender(places, top, top + 149, extraIds)
  expect([rendered[0], rendered.at(-1), rendered.length]).toEqual([from, to, to - from + 1])
})

test('rows with given ids are also rendered, however far away they are', () => {
  const places = placeRows(
    Array.from({ length: 100 }, (_, index) => ({ id: `r${index}` })),
    50,
  )
  // Row 40 comes last without the rows in between.
  expect(rowsToRender(places, 0, 49, ['r40', null])).toEqual([0, 1, 2, 3, 4, 5, 6, 40])
  expect(rowsToRender(placeRows([], 50), 0, 800, [])).toEqual([])
})
