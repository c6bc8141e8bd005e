import { fieldRefusal } from '../errors.ts'
import {
  changedRow,
  withDefaults,
  content,
  createdAt,
  newRow,
  pickServerFields,
  titleOf,
  writtenFields,
  type SentRow,
} from './rows.ts'
import { examples } from './seed.ts'
import type { RowStore, StoredRow } from './store.ts'
import type { RowType, Turn } from './type.ts'

/** Returns the rows by their time. Rows that share it with another one are left out. */
function byUniqueTime<Each>(
  rows: readonly Each[],
  timeOf: (row: Each) => string | undefined,
): Map<string, Each> {
  const found = new Map<string, Each>()
  const shared = new Set<string>()
  for (const row of rows) {
    const moment = timeOf(row) ?? ''
    if (found.has(moment)) shared.add(moment)
    found.set(moment, row)
  }
  for (const time of ['', ...shared]) found.delete(time)
  return found
}

/**
 * Matches the rows of a request to the stored ones. They are sent without ids, but have to keep them, or undo would
 * break the links to them. They are matched by the time of their creation; where several share it, by content, then by
 * title, then by order.
 */
export function matchRows(type: RowType, sent: readonly SentRow[], stored: readonly StoredRow[]) {
  const found = new Map<SentRow, StoredRow>()
  const available = new Set(stored)
  // Without deleted rows: a row that was moved away and back also has a deleted version with the same time.
  const existing = byUniqueTime(
    stored.filter((row) => row.deleted_at === null),
    ({ row }) => row.created_at,
  )
  for (const [moment, row] of byUniqueTime(sent, createdAt)) {
    const match = existing.get(moment)
    if (!match) continue
    found.set(row, match)
    available.delete(match)
  }
  const keyFunctions: ((row: SentRow) => string)[] = [(row) => content(type, row), titleOf, () => '']

  for (const keyOf of keyFunctions) {
    const unmatched = sent.filter((row) => createdAt(row) && !found.has(row))
    if (unmatched.length === 0 || available.size === 0) break
    const wanted = new Set(unmatched.map(createdAt))
    const candidates = new Map<string, StoredRow[]>()
    for (const row of available) {
      if (!wanted.has(row.row.created_at)) continue
      const key = row.row.created_at + keyOf(row.row)
      const group = candidates.get(key)
      if (group) group.push(row)
      else candidates.set(key, [row])
    }
    for (const group of candidates.values()) group.reverse()
    for (const row of unmatched) {
      const match = candidates.get(`${createdAt(row) ?? ''}${keyOf(row)}`)?.pop()
      if (!match) continue
      found.set(row, match)
      available.delete(match)
    }
  }
  return found
}

/** Returns the type with only those fields that a client has sent. An older client does not know all fields. */
export const withSentFields = (type: RowType, sent: readonly SentRow[]): RowType => ({
  ...type,
  fields: Object.fromEntries(Object.entries(type.fields).filter(([name]) => sent.some((row) => name in row))),
})

export interface Replacement {
  accountId: string
  pageId: string
  now: number
  today: string
  /** Set if the list comes from undo or redo. */
  turn: Turn | undefined
}

/** Limits the number of new rows, since even an empty one takes up space on the disk. */
const MAX_ROWS = 50_000

export function checkCount(type: RowType, count: number) {
  if (count > MAX_ROWS) throw fieldRefusal(type.list, `This may hold at most ${MAX_ROWS} entries.`)
}

export const completed = (type: RowType, row: SentRow): SentRow => ({
  ...withDefaults(type, row),
  created_at: createdAt(row),
})

interface ListRow {
  /** The row with all fields that the client can write. A stored row only needs those that change. */
  row: SentRow
  /** The row as it was sent, with the server fields of an imported one. A stored row keeps the fields that were not sent. */
  sent?: SentRow | undefined
  /** The stored row, which may be a deleted one that is restored. Undefined for a new row. */
  before: StoredRow | undefined
  position: number
}

/** Returns functions that write and delete the rows of one list, with everything that this causes. */
export function createListWriter(
  rows: RowStore,
  type: RowType,
  { accountId, pageId, now, today, turn }: Replacement,
) {
  const moment = new Date(now).toISOString()
  // The client can add example rows to a page, but not send their server fields, so those are added here.
  let samples: ReturnType<typeof examples> | undefined
  const serverFieldsOf = (row: SentRow) => {
    if (!row.is_sample) return {}
    samples ??= examples(type, today)
    const example = samples.find(({ created_at }) => created_at === row.created_at)
    return example ? pickServerFields(type, example) : {}
  }

  return {
    /** Returns the id of the row, or undefined if there is nothing to write. */
    write({ row, sent, before, position }: ListRow): string | undefined {
      if (!before) {
        const created = newRow(type, row, moment, sent)
        return rows.add(type, accountId, pageId, { ...created, ...serverFieldsOf(row) }, position)
      }
      // Somebody has moved the row to another page. Undoing its deletion here must not duplicate it.
      if (turn && before.deleted_at && rows.findMoved(type, accountId, before.id)?.deleted_at === null)
        return undefined
      const after = changedRow(type, before, writtenFields(type, sent ?? row), moment, before.done_at)
      rows.save(type, before, after)
      if (turn) type.afterUndo?.({ rows, before, after, now, today }, turn)
      rows.place(before, position)
      type.afterSave?.(before, after, rows)
      return before.id
    },
    remove(row: StoredRow) {
      rows.remove(row.id, now)
      type.afterDelete?.(row, rows)
    },
  }
}

/** Replaces all rows of a page with the given ones, in their order. */
export function replaceRows(
  rows: RowStore,
  type: RowType,
  replacement: Replacement,
  list: readonly SentRow[],
) {
  // Undo may restore any number of rows.
  if (!replacement.turn) checkCount(type, list.length)
  const complete = list.map((row) => completed(type, row))
  const { accountId, pageId } = replacement
  /** Whether a deleted row is on this page again under a new id, after moves to another page and back. */
  const hasReturned = ({ deleted_at, moved_to }: StoredRow) => {
    const now = deleted_at === null ? undefined : rows.findMovedHead(type, accountId, moved_to)
    return now?.is_deleted === 0 && now.page_id === pageId
  }
  const stored = rows
    .ofPage(type, pageId, [...new Set(complete.map(createdAt))])
    .filter((row) => !hasReturned(row))
  const matches = matchRows(withSentFields(type, list), complete, stored)
  checkCount(type, complete.length - matches.size)
  const writer = createListWriter(rows, type, replacement)
  complete.forEach((row, position) =>
    writer.write({ row, sent: list[position], before: matches.get(row), position }),
  )

  const matched = new Set(matches.values())
  for (const row of stored) if (row.deleted_at === null && !matched.has(row)) writer.remove(row)
  rows.purge(replacement.now)
}
