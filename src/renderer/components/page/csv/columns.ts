import type { CellKind } from './kinds'
import { toCsv, type CsvValue } from './text'

/** A column for a field of the row. `names` are the headers that other files may have for it. */
type FieldColumn<Row, Field extends keyof Row> = readonly [
  header: string,
  field: Field,
  kind: CellKind<Row[Field]>,
  ...names: string[],
]
export type AnyField<Row> = { [Field in keyof Row]-?: FieldColumn<Row, Field> }[keyof Row]

/** A column of a page's file. One with a `write` function instead of a field is exported but not imported. */
export type CsvColumn<Row> = AnyField<Row> | readonly [header: string, write: (row: Row) => CsvValue]

export const isField = <Row>(column: CsvColumn<Row>): column is AnyField<Row> =>
  typeof column[1] !== 'function'

export function cellOf<Row>(column: CsvColumn<Row>, row: Row): CsvValue {
  if (!isField(column)) return column[1](row)
  const [, field, kind] = column
  return kind.write(row[field])
}

export const rowsToCsv = <Row>(columns: readonly CsvColumn<Row>[], rows: readonly Row[]): string =>
  toCsv(
    columns.map(([header]) => header),
    rows.map((row) => columns.map((column) => cellOf(column, row))),
  )
