import { parseCsv } from './text'

/** Headers with the same key mean the same column. */
const keyOf = (header: string) =>
  header
    .toLowerCase()
    .replace(/\([^)]*\)/g, '')
    .replace(/[^a-z0-9]/g, '')

/** Returns a name for cells without a header, for the report, if there are any. */
export const unnamed = (headers: readonly string[], lines: readonly (readonly string[])[]): string[] =>
  lines.some((line) => line.some((cell, index) => cell.trim() && !headers[index]?.trim()))
    ? ['a column without a name']
    : []

/** Reads a file whose first row contains the headers. */
export function readTable(text: string) {
  const [first = [], ...lines] = parseCsv(text)
  const headers = first.map((header) => header.trim())
  const rows = lines.map((line) => headers.map((_, index) => (line[index] ?? '').trim()))
  const indexes = new Map(headers.map((header, index) => [keyOf(header), index]))
  indexes.delete('')
  const readIndexes = new Set<number>()
  const indexesOf = (names: readonly string[]) => names.flatMap((name) => indexes.get(keyOf(name)) ?? [])

  return {
    count: rows.length,
    /** Whether there is a column with one of these names. */
    has: (names: readonly string[]) => indexesOf(names).length > 0,
    /** Returns one cell of each row: the first in the named columns that is not empty. */
    cells(names: readonly string[]): string[] {
      const own = indexesOf(names)
      return rows.map((row) => {
        const index = own.find((each) => row[each])
        if (index === undefined) return ''
        readIndexes.add(index)
        return row[index] ?? ''
      })
    },
    /** Returns the headers of columns that contain something but were not read, except for the `known` ones. */
    unread: (known: readonly string[]): string[] => {
      const knownIndexes = new Set(indexesOf(known))
      const unreadHeaders = headers.filter(
        (header, index) =>
          header && !readIndexes.has(index) && !knownIndexes.has(index) && rows.some((row) => row[index]),
      )
      return [...unreadHeaders, ...unnamed(headers, lines)]
    },
  }
}
