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
  /** Returns the present id of a row, from any id that it ever had. */
  current: (id: string) => string
  edit: (now: Row, before: Row, after: Row) => Row
  mayDelete?: ((now: Row, before: Row) => boolean) | undefined
  /** Called when a row of the change is found under a new id, which `current` does not know. */
  met?: ((id: string, now: string) => void) | undefined
}

/** Merges a change into the current rows. */
export function mergeList<Row extends RecordRow>(
  now: readonly Row[],
  change: ListChange<Row>,
  { current, edit, mayDelete, met }: Rows<Row>,
): readonly Row[] {
  const places = matchIds(now, change, { current, met })
  const returned = new Set<Row>()
  const rows = mergeEntries(now, change, {
    placeOf: (id) => places.get(id),
    edit,
    mayDelete,
    onInsert(row) {
      const id = current(row.id)
      const known = id === row.id ? row : { ...row, id }
      returned.add(known)
      return known
    },
  })
  if (returned.size === 0) return rows
  // If the server has mixed up two equal rows, a restored one may have the id of one that is still there. It gets a new
  // id.
  const usedIds = new Set(rows.filter((row) => !returned.has(row)).map(({ id }) => id))
  return rows.map((row) => {
    if (!returned.has(row) || !usedIds.has(row.id)) return row
    return { ...row, id: `tmp-${row.id}` }
  })
}

/** Maps the id of each row in a change to the id of the same row in the current list. */
function matchIds<Row extends RecordRow>(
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
  // A row that was moved to another page and back has a new id, but still its creation time. Imported rows all have the
  // same creation time: they are matched by title or, if that has changed, by order.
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
