import { listFingerprint } from '../../shared/fingerprint.ts'
import { fromRuns, longestAscending, toRuns, type Runs } from '../../shared/runs.ts'
import { conflict } from '../errors.ts'
import {
  checkCount,
  completed,
  createListWriter,
  matchRows,
  withSentFields,
  type Replacement,
} from './replace.ts'
import { createdAt, type SentRow } from './rows.ts'
import type { RowStore } from './store.ts'
import type { RowType } from './type.ts'

export interface ListChange {
  /**
   * The rows that change. Those with an `id` are on the page already, and have only the fields that change. All others
   * are new, or deleted ones that are restored.
   */
  sent: readonly SentRow[]
  /**
   * The new order, as indexes. They count the rows that the page has now, and then the new ones. Rows that are missing
   * in it are deleted.
   */
  order: Runs
  /** The `listFingerprint` of the list that the change was made on, and the fields that it covers. */
  base: string | undefined
  fields: readonly string[]
}

/**
 * Returns a position for each row, in ascending order. Stored rows keep theirs where possible, since SQLite writes a
 * row with its whole content when its position changes.
 */
function toPositions(rows: readonly ({ position: number } | undefined)[]): number[] {
  const stored = rows.flatMap((row, index) => (row ? [{ ...row, index }] : []))
  const ascending = longestAscending(stored.map(({ position }) => position))
  const kept = new Map(stored.filter((_, at) => ascending.has(at)).map((row) => [row.index, row.position]))
  // Rows that come before the first kept one may get negative positions.
  const [[index, position] = [0, 0]] = kept
  let last = position - index - 1
  return rows.map((_, at) => (last = Math.max(last + 1, kept.get(at) ?? last + 1)))
}

/** Joins the JSON of rows to a list. */
export const jsonList = (rows: readonly Buffer[]) =>
  Buffer.concat([
    Buffer.from('['),
    ...rows.flatMap((row, at) => (at === 0 ? [row] : [Buffer.from(','), row])),
    Buffer.from(']'),
  ])

/**
 * Returns the response to a client that knows the list already: the JSON of the rows that are new or different, and the
 * order of all rows.
 */
export const changesJson = (type: RowType, rows: readonly Buffer[], order: Runs) =>
  Buffer.concat([
    Buffer.from(`{"${type.list}":`),
    jsonList(rows),
    Buffer.from(`,"order":${JSON.stringify(order)}}`),
  ])

/**
 * Applies a change to the list of a page. Unlike `replaceRows`, it gets and returns only the rows that change, so a
 * small change stays small on a large page. The result is JSON in the same form: the rows that are different now, and
 * the order of all rows, in which the new ones follow those that the page had before.
 */
export function changeList(
  rows: RowStore,
  type: RowType,
  replacement: Replacement,
  { sent, order, base, fields }: ListChange,
): Buffer {
  const { accountId, pageId, now, turn } = replacement
  const stored = rows.placesOf(type, pageId)
  const indexById = new Map(stored.map(({ id }, index) => [id, index]))
  const added = sent.filter(({ id }) => id === undefined)
  const changed = sent.filter((row): row is SentRow & { id: string } => typeof row.id === 'string')
  const patches = new Map(changed.map((row) => [row.id, row]))
  const indexes = fromRuns(order, stored.length + added.length)
  const staying = new Set(indexes)
  // The client has another list, or an id belongs to another page or account.
  const fits =
    added.every((_, at) => staying.has(stored.length + at)) && changed.every(({ id }) => indexById.has(id))
  if (!indexes || !fits) throw conflict()

  const isDeleted = (id: string) => !staying.has(indexById.get(id) ?? -1)
  const touched = stored.flatMap(({ id }) =>
    patches.has(id) || isDeleted(id) ? (rows.find(type, accountId, id) ?? []) : [],
  )
  const ids = stored.map(({ id }) => id)
  const content = touched.map(({ row }) => row)
  if (base !== listFingerprint(ids, content, fields)) throw conflict()

  const complete = added.map((row) => completed(type, row))
  const deleted = touched.filter(({ id }) => isDeleted(id))
  const restorable = rows.deletedOf(type, pageId, [...new Set(complete.map(createdAt))])
  const matches = matchRows(withSentFields(type, added), complete, [...deleted, ...restorable])
  checkCount(type, added.length - matches.size)
  if (!turn && added.length > 0) checkCount(type, indexes.length)

  const writer = createListWriter(rows, type, replacement)
  const found = new Map(touched.map((row) => [row.id, row]))
  const positions = toPositions(indexes.map((index) => stored[index]))
  const written = new Set<string>()
  const after = indexes.flatMap((index, at) => {
    const [known, position] = [stored[index], positions[at] ?? 0]
    const patch = known && patches.get(known.id)
    if (known && !patch) {
      rows.place(known, position)
      return [known.id]
    }
    const row = patch ?? complete[index - stored.length] ?? {}
    const before = known ? found.get(known.id) : matches.get(row)
    const id = writer.write({ row, sent: added[index - stored.length], before, position })
    if (id === undefined) return []
    written.add(id)
    return [id]
  })
  const matched = new Set(matches.values())
  const removed = deleted.filter((row) => !matched.has(row))
  for (const row of removed) writer.remove(row)
  rows.purge(now)

  const created = after.filter((id) => !indexById.has(id))
  // The response for a task contains the id of its next one, as long as that is not deleted.
  for (const id of [...created, ...removed.map((row) => row.id)])
    for (const earlier of rows.repeatedBy(id)) if (indexById.has(earlier)) written.add(earlier)
  const json = [...written].flatMap((id) => rows.rowJson(type, id) ?? [])
  for (const id of created) indexById.set(id, indexById.size)
  const runs = toRuns(after.map((id) => indexById.get(id) ?? 0))
  return changesJson(type, json, runs)
}
