/**
 * The position of every row. Positions are computed from heights instead of measured, so only rows in view need
 * elements.
 */
export interface RowPlaces {
  ids: readonly string[]
  /** The distance in px from the first row to each row, and at the end the height of all rows. */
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

/** Returns the index of the last row that starts at or above `y`, in px from the top of the first row. */
function rowFrom({ starts, ids }: RowPlaces, y: number): number {
  let low = 0
  let high = ids.length - 1
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if ((starts[middle] ?? 0) <= y) low = middle
    else high = middle - 1
  }
  return low
}

/**
 * Returns the index of the row at `y`, in px from the top of the first row, or -1 outside of the rows and at the lines
 * below a row.
 */
export function rowAt(places: RowPlaces, y: number): number {
  const row = rowFrom(places, y)
  return y >= 0 && places.ids.length > 0 && y < startOf(places, row) + places.rowHeight ? row : -1
}

/**
 * Returns the indices of the rows to render: those from `top` to `bottom`, `around` more on each side, and always the
 * rows with the given ids.
 */
export function rowsToRender(
  places: RowPlaces,
  top: number,
  bottom: number,
  extraIds: readonly (string | null)[],
  around = 6,
): readonly number[] {
  const first = Math.max(0, rowFrom(places, top) - around)
  const end = Math.min(places.ids.length, rowFrom(places, bottom) + around + 1)
  const shown = Array.from({ length: end - first }, (_, index) => first + index)
  const others = extraIds
    .map((id) => (id === null ? -1 : places.ids.indexOf(id)))
    .filter((index) => index >= 0 && (index < first || index >= end))
  // In table order: React would otherwise move elements, and one that is moved loses the focus.
  return others.length > 0 ? [...new Set([...shown, ...others])].sort((a, b) => a - b) : shown
}
