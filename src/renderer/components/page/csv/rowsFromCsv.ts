import type { RecordRow } from '@/workspace/records/types'
import type { FileRows } from '../rows/rowFile'
import { isField, type AnyField, type CsvColumn } from './columns'
import { mergeRows, plainCell, type ReadRow } from './mergeRows'
import { createReport } from './report'
import { readTable } from './table'
import type { CsvValue } from './text'

interface ReadOptions<Row> {
  columns: readonly CsvColumn<Row>[]
  /** The file must have at least one of these columns. */
  needsOneOf: readonly string[]
  /** The end of the error message if the file has none of them, such as "import as a task". */
  aim: string
  createRow: (fields: Partial<Row>) => Row
  /**
   * Identifies a row: if the page has a row with the same values, the import updates it. Several rows may share them.
   */
  identityOf: (row: Row) => readonly CsvValue[]
}

/** Throws an error with a message for the user if there is nothing to import. */
export function rowsFromCsv<Row extends RecordRow>(
  text: string,
  { columns, needsOneOf, aim, createRow, identityOf }: ReadOptions<Row>,
): FileRows<Row> {
  const table = readTable(text)
  if (table.count === 0) throw new Error('That file has no rows in it.')
  const namesOf = ([header, , , ...names]: AnyField<Row>) => [header, ...names]
  const found = columns.filter(isField).filter((column) => table.has(namesOf(column)))
  if (!found.some(([header]) => needsOneOf.includes(header)))
    throw new Error(`That file has no ${needsOneOf.join(' or ')} column, so there is nothing to ${aim}.`)

  const report = createReport()
  const read = Array.from({ length: table.count }, (): ReadRow<Row> => ({ fields: {}, cells: [] }))
  for (const column of found) {
    const [, field, kind] = column
    const cells = table.cells(namesOf(column))
    const readCell = kind.read(cells, report.noteUnreadable)
    read.forEach((row, index) => {
      const cell = cells[index] ?? ''
      const value = readCell(cell)
      if (value !== undefined) row.fields[field] = value
      row.cells.push(plainCell(cell))
    })
  }
  const created = new Map(read.map((row) => [createRow(row.fields), row]))

  return {
    count: table.count,
    warnings: report.sentences(table.unread(columns.map(([header]) => header))),
    mergeInto: (page) => mergeRows(created, page, found, identityOf),
  }
}
