import type { RecordRow } from '@/workspace/records/types'
import { cellOf, type AnyField } from './columns'
import { matchRows } from './matchRows'
import type { CsvValue } from './text'

/** A row as it was read from a file. */
export interface ReadRow<Row> {
  /** Without the fields that could not be read. */
  fields: Partial<Row>
  cells: string[]
}

export const plainCell = (cell: CsvValue) =>
  String(cell ?? '')
    .replace(/\r\n?/g, '\n')
    .trim()

/** Returns the rows of a file. If the page already has a row, only the fields that the file changes are updated. */
export function mergeRows<Row extends RecordRow>(
  created: ReadonlyMap<Row, ReadRow<Row>>,
  page: readonly Row[],
  columns: readonly AnyField<Row>[],
  identityOf: (row: Row) => readonly CsvValue[],
): Row[] {
  const rows = [...created.keys()]
  const written = new Map(
    [...rows, ...page].map((row) => [row, columns.map((column) => plainCell(cellOf(column, row)))]),
  )
  const writtenOf = (row: Row) => written.get(row) ?? []
  // Files lose the spaces around a text.
  const identityKey = (row: Row) => JSON.stringify(identityOf(row).map(plainCell))
  const known = matchRows(rows, page, [
    (row) => JSON.stringify([identityKey(row), created.get(row)?.cells ?? writtenOf(row)]),
    (row) => JSON.stringify([identityKey(row), writtenOf(row)]),
    (row) => JSON.stringify([identityKey(row), writtenOf(row)[0]]),
    identityKey,
  ])

  return [...created].map(([row, { fields, cells }]) => {
    const before = known.get(row)
    if (!before) return row
    const changes: Partial<Row> = before.isSample ? ({ isSample: false } as Partial<Row>) : {}
    columns.forEach(([, field, kind], index) => {
      const text = writtenOf(before)[index]
      if (!(field in fields) || cells[index] === text || writtenOf(row)[index] === text) return
      changes[field] = kind.merge?.(row[field], before[field]) ?? row[field]
    })
    return Object.keys(changes).length > 0 ? { ...before, ...changes } : before
  })
}
