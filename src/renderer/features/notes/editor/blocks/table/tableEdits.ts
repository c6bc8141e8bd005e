/** The rows of a table. The first one is the header, which defines the number of columns. */
export type TableRows = readonly (readonly string[])[]

/** Adds empty cells to a row until it has this length. */
const filled = (row: readonly string[], length: number) =>
  row.length >= length ? [...row] : [...row, ...Array<string>(length - row.length).fill('')]

export const columnsOf = (rows: TableRows) => rows[0]?.length ?? 0

export const setCell = (rows: TableRows, row: number, column: number, text: string) =>
  rows.map((cells, at) => (at === row ? filled(cells, column + 1).with(column, text) : [...cells]))

/** A row is never added above the header. */
export const addRow = (rows: TableRows, after = rows.length - 1) =>
  rows.toSpliced(Math.max(1, after + 1), 0, filled([], columnsOf(rows))).map((cells) => [...cells])

export const addColumn = (rows: TableRows, after = columnsOf(rows) - 1) =>
  rows.map((cells) => filled(cells, after + 1).toSpliced(after + 1, 0, ''))

export const canRemoveRow = (rows: TableRows, row: number) => row > 0 && rows.length > 2
export const removeRow = (rows: TableRows, row: number) => rows.toSpliced(row, 1).map((cells) => [...cells])

export const canRemoveColumn = (rows: TableRows) => columnsOf(rows) > 1
export const removeColumn = (rows: TableRows, column: number) =>
  rows.map((cells) => cells.toSpliced(column, 1))
