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

/** The last row that begins at or above a distance from the first row's top. */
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

/** The row at a distance from the first row's top; -1 over the lines under a row, or outside of all rows. */
export function rowAt(places: RowPlaces, y: number): number {
  const row = rowFrom(places, y)
  return y >= 0 && places.ids.length > 0 && y < startOf(places, row) + places.rowHeight ? row : -1
}

/** The rows to draw while `top` to `bottom` is in view: those, `around` more on each side, and the `kept` ones anyway. */
export function rowsToDraw(
  places: RowPlaces,
  top: number,
  bottom: number,
  kept: readonly (string | null)[],
  around = 6,
): readonly number[] {
  const first = Math.max(0, rowFrom(places, top) - around)
  const end = Math.min(places.ids.length, rowFrom(places, bottom) + around + 1)
  const shown = Array.from({ length: end - first }, (_, place) => first + place)
  const others = kept
    .map((id) => (id === null ? -1 : places.ids.indexOf(id)))
    .filter((index) => index >= 0 && (index < first || index >= end))
  // In the order of the table: an element that has the focus must not be moved in the page.
  return others.length > 0 ? [...new Set([...shown, ...others])].sort((a, b) => a - b) : shown
}
