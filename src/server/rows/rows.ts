import { fieldsFingerprint, fingerprintOf } from '../../shared/fingerprint.ts'
import { conflict } from '../errors.ts'
import type { StoredRow, RowStore } from './store.ts'
import type { NewRow, Row, RowType } from './type.ts'

export type SentRow = Record<string, unknown>

/**
 * Completes a row from a request with defaults and server fields. Rows from an imported file have some server fields
 * already.
 */
export function newRow(type: RowType, sent: SentRow, now: string, imported: SentRow = {}): NewRow {
  const row = { ...withDefaults(type, sent), created_at: createdAt(sent) ?? now }
  return { ...row, ...type.serverFields?.({ ...imported, ...row }, now) }
}

export const createdAt = (sent: SentRow) => (sent.created_at as string | undefined) || undefined

/** Returns all fields that the client can write, with defaults for those that were not sent. */
export function withDefaults({ fields }: RowType, sent: SentRow) {
  const row: SentRow & { is_sample: boolean } = { is_sample: sent.is_sample === true }
  for (const [key, { absent }] of Object.entries(fields))
    row[key] = sent[key] === undefined ? absent : sent[key]
  return row
}

/** Returns those fields of a row that the client can write. */
export const writtenFields = ({ fields }: RowType, row: SentRow): SentRow =>
  Object.fromEntries(Object.entries(row).filter(([key]) => key in fields || key === 'is_sample'))

/** Returns the fields that the client can write as one text, to compare rows. */
export function content({ fields }: RowType, row: SentRow): string {
  return JSON.stringify(Object.keys(fields).map((key) => row[key]))
}

export const titleOf = (row: SentRow) => JSON.stringify(row.title ?? row.name)

/** Returns a row after a change, with its server fields updated. */
export function changedRow(
  type: RowType,
  before: StoredRow,
  sent: SentRow,
  now: string,
  doneAt: string | null,
): Row {
  const after = { ...before.row, ...sent, id: before.id, created_at: before.row.created_at }
  return { ...after, ...type.derive?.(after, before.row, now, doneAt) }
}

/** Returns those fields of a row that only the server writes. */
export function pickServerFields({ serverFields }: RowType, row: NewRow): SentRow {
  const names = Object.keys(serverFields?.(row, '') ?? {}).filter((name) => name in row)
  return Object.fromEntries(names.map((name) => [name, row[name]]))
}

interface Move {
  accountId: string
  pageId: string
  from: string
  base: string
  /** The fields that `base` covers. Undefined for the whole row as the response had it. */
  fields?: readonly string[] | undefined
  now: number
}

/**
 * Adds a new row and returns its id. When a row moves to another page, the client creates it there and deletes the old
 * one. The fields that only the server writes are then copied, or a task would lose its logged time and its next
 * repetition. `from` is the id of the old row. Without it, the old row is found by its content, which is ambiguous if
 * its page was copied.
 *
 * No row is created twice. If `from` was deleted from this very page, that row is restored as it was. If another window
 * has already moved the row here, the id of that one is returned.
 */
export function addRow(
  type: RowType,
  rows: RowStore,
  accountId: string,
  pageId: string,
  row: NewRow,
  from?: string,
): string {
  const old = rows.find(type, accountId, from, { deleted: true })
  if (old?.deleted_at && old.page_id === pageId) {
    rows.place(old, old.position)
    type.afterSave?.(old, old.row, rows)
    return old.id
  }
  const moved = rows.find(type, accountId, old?.moved_to)
  if (moved?.page_id === pageId && content(type, moved.row) === content(type, row)) return moved.id
  const twin =
    rows.find(type, accountId, from) ?? (type.serverFields && twinOf(type, rows, accountId, pageId, row))
  const id = rows.add(type, accountId, pageId, { ...row, ...(twin && pickServerFields(type, twin.row)) })
  if (twin) rows.transferLinks(twin, id)
  return id
}

/**
 * Like `addRow`, but also deletes the old row in the same transaction, so that no change to it can get lost in between.
 * `base` is the fingerprint of the row that the new one was made from.
 */
export function moveRow(
  type: RowType,
  rows: RowStore,
  { accountId, pageId, from, base, fields, now }: Move,
  row: NewRow,
): string {
  const old = rows.find(type, accountId, from)
  if (!old) {
    const moved = rows.findMoved(type, accountId, from)
    // Another window has already moved it there.
    if (moved?.deleted_at === null && moved.page_id === pageId) return moved.id
    throw conflict()
  }
  const current = fields
    ? fieldsFingerprint(old.row, fields)
    : fingerprintOf(JSON.parse(String(rows.rowJson(type, from))))
  if (base !== current) throw conflict()
  const id = addRow(type, rows, accountId, pageId, row, from)
  rows.remove(from, now)
  return id
}

function twinOf(type: RowType, rows: RowStore, accountId: string, pageId: string, row: NewRow) {
  const twins = rows.twins(type, accountId, pageId, row.created_at)
  const same = content(type, row)
  // If another window has changed the content since, the title has to match.
  return (
    twins.find((twin) => content(type, twin.row) === same) ??
    twins.find((twin) => titleOf(twin.row) === titleOf(row))
  )
}
