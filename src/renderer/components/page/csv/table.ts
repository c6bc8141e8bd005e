import { parseCsv } from './text'

/** Headers with the same key mean the same column. */
const keyOf = (header: string) =>
  header
    .toLowerCase()
    .replace(/\([^)]*\)/g, '')
    .replace(/[^a-z0-9]/g, '')

/** Returns a name for cells without a header, for the report, if there are any. */
export const unnamed = (headers: readonly string[], lines: readonly (readonly string[])[]): string[] =>
  lines.some((line) => line.some((cell, place) => cell.trim() && !headers[place]?.trim()))
    ? ['a column without a name']
    : []

/** Reads a file whose first row contains the headers. */
export function readTable(text: string) {
  const [first = [], ...lines] = parseCsv(text)
  const headers = first.map((header) => header.trim())
  const rows = lines.map((line) => headers.map((_, place) => (line[place] ?? '').trim()))
  const places = new Map(headers.map((header, place) => [keyOf(header), place]))
  places.delete('')
  const readPlaces = new Set<number>()
  const placesOf = (names: readonly string[]) => names.flatMap((name) => places.get(keyOf(name)) ?? [])

  return {
    count: rows.length,
    /** Whether there is a column with one of these names. */
    has: (names: readonly string[]) => placesOf(names).length > 0,
    /** Returns one cell of each row: the first in the named columns that is not empty. */
    cells(names: readonly string[]): string[] {
      const own = placesOf(names)
      return rows.map((row) => {
        const place = own.find((each) => row[each])
        if (place === undefined) return ''
        readPlaces.add(place)
        return row[place] ?? ''
      })
    },
    /** Returns the headers of columns that contain something but were not read, except for the `known` ones. */
    unread: (known: readonly string[]): string[] => {
      const knownPlaces = new Set(placesOf(known))
      const unreadHeaders = headers.filter(
        (header, place) =>
          header && !readPlaces.has(place) && !knownPlaces.has(place) && rows.some((row) => row[place]),
      )
      return [...unreadHeaders, ...unnamed(headers, lines)]
    },
  }
}
