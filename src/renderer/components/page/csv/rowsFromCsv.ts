import type { RecordRow } from '@/workspace/records/types'
import type { FileRows } from '../rows/rowFile'
import { cellOf, isField, type AnyField, type CsvColumn } from './columns'
import { recognise } from './recognise'
import { createReport } from './report'
import { readTable } from './table'

interface ReadOptions<Row> {
  columns: readonly CsvColumn<Row>[]
  /** The headers of which the file has to have one. */
  needs: readonly string[]
  /** "import as a task" */
  aim: string
  make: (fields: Partial<Row>) => Row
  /** By it a row of the file is known to be one that the page has. Rows may share it. */
  mark: (row: Row) => string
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
  const read = Array.from({ length: table.count }, (): Partial<Row> => ({}))
  for (const column of found) {
    const [, field, kind] = column
    const cells = table.cells(namesOf(column))
    const readCell = kind.read(cells, report.miss)
    read.forEach((fields, place) => {
      const value = readCell(cells[place] ?? '')
      if (value !== undefined) fields[field] = value
    })
  }
  const made = new Map(read.map((fields) => [make(fields), fields]))

  return {
    count: table.count,
    left: report.sentences(table.unread(columns.map(([header]) => header))),
    join(page) {
      const rows = [...made.keys()]
      const texts = new Map(
        [...rows, ...page].map((row) => [
          row,
          found.map((column) => String(cellOf(column, row) ?? '').trim()),
        ]),
      )
      const textsOf = (row: Row) => texts.get(row) ?? []
      const known = recognise(rows, page, [
        (row) => JSON.stringify([mark(row), textsOf(row)]),
        (row) => JSON.stringify([mark(row), textsOf(row)[0]]),
        mark,
      ])
      return rows.map((row) => {
        const before = known.get(row)
        return before ? withNews(before, row) : row
      })

      /** What reads as it was written stays as it is, with all that no file carries. */
      function withNews(before: Row, row: Row): Row {
        const news: Partial<Row> = before.isSample ? ({ isSample: false } as Partial<Row>) : {}
        found.forEach(([, field, kind], place) => {
          const isNew = field in (made.get(row) ?? {}) && textsOf(row)[place] !== textsOf(before)[place]
          if (isNew) news[field] = kind.join?.(row[field], before[field]) ?? row[field]
        })
        return Object.keys(news).length > 0 ? { ...before, ...news } : before
      }
    },
  }
}
