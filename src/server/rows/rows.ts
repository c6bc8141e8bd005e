import type { StoredRow, RowStore } from './store.ts'
import type { NewRow, Row, RowType } from './type.ts'

export type Sent = Record<string, unknown>

/** A sent row with everything that a stored one has. */
export function newRow(type: RowType, sent: Sent, now: string): NewRow {
  const row = { ...complete(type, sent), created_at: createdAt(sent) ?? now }
  return { ...row, ...type.own?.(row, now) }
}

export const createdAt = (sent: Sent) => (sent.created_at as string | undefined) || undefined

/** Every field that the interface writes, with what it holds when nothing was sent. */
export function complete({ fields }: RowType, sent: Sent) {
  const row: Sent & { is_sample: boolean } = { is_sample: sent.is_sample === true }
  for (const [key, { absent }] of Object.entries(fields))
    row[key] = sent[key] === undefined ? absent : sent[key]
  return row
}

/** What the interface wrote, to compare rows by. */
export function content({ fields }: RowType, row: Sent): string {
  return JSON.stringify(Object.keys(fields).map((key) => row[key]))
}

/** A row as it stands after a change, with the server's own fields following it. */
export function changedRow(
  type: RowType,
  before: StoredRow,
  sent: Sent,
  now: string,
  doneAt: string | null,
): Row {
  const after = { ...before.row, ...sent, id: before.id, created_at: before.row.created_at }
  return { ...after, ...type.follow?.(after, before.row, now, doneAt) }
}

/**
 * A row moves to another page as a new one there and a delete here. What only the server writes goes along, or moving
 * a task would lose its logged time.
 */
export function ownFieldsOfTwin(
  type: RowType,
  rows: RowStore,
  accountId: string,
  pageId: string,
  row: NewRow,
) {
  if (!type.own) return {}
  const same = content(type, row)
  const twin = rows
    .twins(type, accountId, pageId, row.created_at)
    .find((other) => content(type, other.row) === same)
  if (!twin) return {}
  const own = Object.keys(type.own(twin.row, ''))
  return Object.fromEntries(own.map((key) => [key, twin.row[key]]))
}
