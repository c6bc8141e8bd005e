import type { ListChange, RecordRow } from '../types'
import { titleOf } from '../rows'
import { mergeEntries } from './mergeEntries'

export const inverse = <Row>({ before, after, turn, moved }: ListChange<Row>): ListChange<Row> => ({
  before: after,
  after: before,
  turn: turn === 'undo' ? 'redo' : 'undo',
  moved,
})

interface MergeListOptions<Row> {
  /** Returns the present id of a row, from any id that it ever had. */
  current: (id: string) => string
  edit: (now: Row, before: Row, after: Row) => Row
  mayDelete?: ((now: Row, before: Row) => boolean) | undefined
  /** Called when a row of the change is found under a new id that `current` does not know. */
  onNewId?: ((id: string, now: string) => void) | undefined
}

/** Merges a change into the current rows. */
export function mergeList<Row extends RecordRow>(
  now: readonly Row[],
  change: ListChange<Row>,
  { current, edit, mayDelete, onNewId }: MergeListOptions<Row>,
): readonly Row[] {
  const matchedIds = matchIds(now, change, { current, onNewId })
  const inserted = new Set<Row>()
  const rows = mergeEntries(now, change, {
    findId: (id) => matchedIds.get(id),
    edit,
    mayDelete,
    onInsert(row) {
      const id = current(row.id)
      const entry = id === row.id ? row : { ...row, id }
      inserted.add(entry)
      return entry
    },
  })
  if (inserted.size === 0) return rows
  // If the server has mixed up two equal rows, a restored row may have the id of another one that is still there. The
  // restored row then gets a new id.
  const usedIds = new Set(rows.filter((row) => !inserted.has(row)).map(({ id }) => id))
  return rows.map((row) => {
    if (!inserted.has(row) || !usedIds.has(row.id)) return row
    return { ...row, id: `tmp-${row.id}` }
  })
}

/** Maps the id of each row in a change to the id of the same row in the current list. */
function matchIds<Row extends RecordRow>(
  now: readonly Row[],
  { before, after }: ListChange<Row>,
  { current, onNewId }: Pick<MergeListOptions<Row>, 'current' | 'onNewId'>,
): Map<string, string> {
  const free = new Map(now.map((row) => [row.id, row]))
  const matchedIds = new Map<string, string>()
  const missing = new Map<string, Row>()
  /** The creation times of the rows that still have their ids. */
  const knownTimes = new Set<string | undefined>()
  for (const row of [...before, ...after]) {
    const id = current(row.id)
    if (matchedIds.has(row.id)) continue
    if (free.delete(id)) {
      matchedIds.set(row.id, id)
      knownTimes.add(row.createdAt)
    } else missing.set(row.id, row)
  }
  if (missing.size === 0 || free.size === 0) return matchedIds
  // A row that was moved to another page and back has a new id, but still its creation time. Imported rows all have the
  // same creation time: they are matched by title or, if that has changed, by order. The order says nothing if others of
  // the same import still have their ids: the missing row is then deleted, and the free one is another row.
  const timeOf = ({ createdAt }: Row) => (knownTimes.has(createdAt) ? undefined : createdAt)
  for (const keyOf of [(row: Row) => `${row.createdAt ?? ''} ${titleOf(row)}`, timeOf]) {
    const byKey = new Map<string | undefined, string[]>()
    for (const row of free.values()) {
      const group = byKey.get(keyOf(row))
      if (group) group.push(row.id)
      else byKey.set(keyOf(row), [row.id])
    }
    for (const [id, row] of missing) {
      const key = row.createdAt && keyOf(row)
      const match = key ? byKey.get(key)?.shift() : undefined
      if (match === undefined) continue
      matchedIds.set(id, match)
      free.delete(match)
      missing.delete(id)
      onNewId?.(id, match)
    }
  }
  return matchedIds
}
