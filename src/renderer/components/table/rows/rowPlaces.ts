/** Where every row stands, worked out from heights instead of measured, so that only the rows in view need to exist. */
export interface RowPlaces {
  ids: readonly string[]
  /** The top of each row in px from the first one, and after the last row the height of all. */
  starts: readonly number[]
  rowHeight: number
}

export function placeRows<Row extends { id: string }>(
  rows: readonly Row[],
  rowHeight: number,
  heightBelow?: (row: Row) => number,
): RowPlaces {
  const starts = [0]
  let end = 0
  for (const row of rows) {
    end += rowHeight + (heightBelow?.(row) ?? 0)
    starts.push(end)
  }
  return { ids: rows.map((row) => row.id), starts, rowHeight }
}

export const totalHeight = ({ starts }: RowPlaces) => starts.at(-1) ?? 0
export const startOf = ({ starts }: RowPlaces, index: number) => starts[index] ?? 0
export const sizeOf = (places: RowPlaces, index: number) =>
  startOf(places, index + 1) - startOf(places, index)

/** The row at a distance from the first row's top; -1 over the lines under a row, or outside of all rows. */
export function rowAt(places: RowPlaces, y: number): number {
  const { starts, rowHeight, ids } = places
  if (y < 0) return -1
  let low = 0
  let high = ids.length - 1
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (startOf(places, middle) <= y) low = middle
    else high = middle - 1
  }
  return ids.length > 0 && y < (starts[low] ?? 0) + rowHeight ? low : -1
}
