import type { RecordRow } from '@/workspace/records/types'
import type { FileRows } from '../rows/rowFile'
import { isField, type AnyField, type CsvColumn } from './columns'
import { joinRows, plainCell, type ReadRow } from './joinRows'
import { createReport } from './report'
import { readTable } from './table'
import type { CsvValue } from './text'

interface ReadOptions<Row> {
  columns: readonly CsvColumn<Row>[]
  /** The headers of which the file has to have one. */
  needs: readonly string[]
  /** "import as a task" */
  aim: string
  make: (fields: Partial<Row>) => Row
  /** By it a row of the file is known to be one that the page has. Rows may share it. */
  mark: (row: Row) => readonly CsvValue[]
}

/** Throws with a message for the user when the file holds no rows. */
export function rowsFromCsv<Row extends RecordRow>(
  text: string,
  { columns, needs, aim, make, mark }: ReadOptions<Row>,
): FileRows<Row> {
  const table = readTable(text)
  if (table.count === 0) throw new Error('That file has no rows in it.')
  const namesOf = ([header, , , ...names]: AnyField<Row>) => [header, ...names]
  const found = columns.filter(isField).filter((column) => table.has(namesOf(column)))
  if (!found.some(([header]) => needs.includes(header)))
    throw new Error(`That file has no ${needs.join(' or ')} column, so there is nothing to ${aim}.`)

  const report = createReport()
  const read = Array.from({ length: table.count }, (): ReadRow<Row> => ({ fields: {}, cells: [] }))
  for (const column of found) {
    const [, field, kind] = column
    const cells = table.cells(namesOf(column))
    const readCell = kind.read(cells, report.miss)
    read.forEach((row, place) => {
      const cell = cells[place] ?? ''
      const value = readCell(cell)
      if (value !== undefined) row.fields[field] = value
      row.cells.push(plainCell(cell))
    })
  }
  const made = new Map(read.map((row) => [make(row.fields), row]))

  return {
    count: table.count,
    left: report.sentences(table.unread(columns.map(([header]) => header))),
    join: (page) => joinRows(made, page, found, mark),
  }
}
