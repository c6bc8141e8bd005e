import type { ListChange, RecordRow } from '../types'
import { titleOf } from '../rows'
import { mergeEntries } from './mergeEntries'

export const inverse = <Row>({ before, after, turn, moved }: ListChange<Row>): ListChange<Row> => ({
  before: after,
  after: before,
  turn: turn === 'undo' ? 'redo' : 'undo',
  moved,
})

interface Rows<Row> {
  /** The id that a row has now. */
  current: (id: string) => string
  edit: (now: Row, before: Row, after: Row) => Row
  goes?: ((now: Row, before: Row) => boolean) | undefined
  /** Hears of a row that is there under an id that nobody knew. */
  met?: ((id: string, now: string) => void) | undefined
}

/** Carries a change over to the rows as they are now. */
export function mergeList<Row extends RecordRow>(
  now: readonly Row[],
  change: ListChange<Row>,
  { current, edit, goes, met }: Rows<Row>,
): readonly Row[] {
  const places = placesIn(now, change, { current, met })
  const returned = new Set<Row>()
  const rows = mergeEntries(now, change, {
    placeOf: (id) => places.get(id),
    edit,
    goes,
    back(row) {
      const id = current(row.id)
      const known = id === row.id ? row : { ...row, id }
      returned.add(known)
      return known
    },
  })
  if (returned.size === 0) return rows
  // Of rows that read the same, a server may have taken one for the other, and now both are back.
  const taken = new Set(rows.filter((row) => !returned.has(row)).map(({ id }) => id))
  return rows.map((row) => {
    if (!returned.has(row) || !taken.has(row.id)) return row
    return { ...row, id: `tmp-${row.id}` }
  })
}

/** Which row of the list each row of a change is, by their ids. */
function placesIn<Row extends RecordRow>(
  now: readonly Row[],
  { before, after }: ListChange<Row>,
  { current, met }: Pick<Rows<Row>, 'current' | 'met'>,
): Map<string, string> {
  const free = new Map(now.map((row) => [row.id, row]))
  const places = new Map<string, string>()
  const missing = new Map<string, Row>()
  for (const row of [...before, ...after]) {
    const id = current(row.id)
    if (places.has(row.id)) continue
    if (free.delete(id)) places.set(row.id, id)
    else missing.set(row.id, row)
  }
  if (missing.size === 0 || free.size === 0) return places
  // Moved to another page and back, a row has an id that nobody here knows, but was made at the same moment.
  // The rows of a file all share one moment. Then the title tells, and where that has changed the order.
  for (const markOf of [
    (row: Row) => `${row.createdAt ?? ''} ${titleOf(row)}`,
    (row: Row) => row.createdAt,
  ]) {
    const marked = new Map<string | undefined, string[]>()
    for (const row of free.values()) {
      const group = marked.get(markOf(row))
      if (group) group.push(row.id)
      else marked.set(markOf(row), [row.id])
    }
    for (const [id, row] of missing) {
      const place = row.createdAt ? marked.get(markOf(row))?.shift() : undefined
      if (place === undefined) continue
      places.set(id, place)
      free.delete(place)
      missing.delete(id)
      met?.(id, place)
    }
  }
  return places
}
