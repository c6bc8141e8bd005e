import { fingerprintOf } from '../../shared/fingerprint.ts'
import { conflict } from '../errors.ts'
import type { StoredRow, RowStore } from './store.ts'
import type { NewRow, Row, RowType } from './type.ts'

export type Sent = Record<string, unknown>

/** A sent row with everything that a stored one has, and what it brings along. */
export function newRow(type: RowType, sent: Sent, now: string, brought: Sent = {}): NewRow {
  const row = { ...complete(type, sent), created_at: createdAt(sent) ?? now }
  return { ...row, ...type.serverFields?.({ ...brought, ...row }, now) }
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

export const titleOf = (row: Sent) => JSON.stringify(row.title ?? row.name)

/** A row as it stands after a change, with the server's own fields following it. */
export function changedRow(
  type: RowType,
  before: StoredRow,
  sent: Sent,
  now: string,
  doneAt: string | null,
): Row {
  const after = { ...before.row, ...sent, id: before.id, created_at: before.row.created_at }
  return { ...after, ...type.derive?.(after, before.row, now, doneAt) }
}

/** What only the server writes, as far as a row has it. */
export function pickServerFields({ serverFields }: RowType, row: NewRow): Sent {
  const names = Object.keys(serverFields?.(row, '') ?? {}).filter((name) => name in row)
  return Object.fromEntries(names.map((name) => [name, row[name]]))
}

interface Leaving {
  accountId: string
  pageId: string
  from: string
  base: string
  now: number
}

/**
 * Adds a new row. Moving a row to another page creates it there and deletes it here. The fields that only the server
 * writes are copied, or a task would lose its logged time and its next repetition. `from` says which row it is; without
 * that it is found by what it says, which a copied page has twice. A deleted row of this very page comes back instead,
 * as it was: undoing its deletion must not make it two. Nor may two windows that move it here at once.
 */
export function addRow(
  type: RowType,
  rows: RowStore,
  accountId: string,
  pageId: string,
  row: NewRow,
  from?: string,
): string {
  const known = rows.find(type, accountId, from, { deleted: true })
  if (known?.deleted_at && known.page_id === pageId) {
    rows.place(known, known.position)
    type.afterSave?.(known, known.row, rows)
    return known.id
  }
  const moved = rows.find(type, accountId, known?.moved_to)
  if (moved?.page_id === pageId && content(type, moved.row) === content(type, row)) return moved.id
  const twin =
    rows.find(type, accountId, from) ?? (type.serverFields && twinOf(type, rows, accountId, pageId, row))
  const id = rows.add(type, accountId, pageId, { ...row, ...(twin && pickServerFields(type, twin.row)) })
  if (twin) rows.follow(twin, id)
  return id
}

/**
 * The same for a row that leaves its page in this very step: nobody can write into it between its coming there and its
 * going here. `base`: the state that the new one was made from.
 */
export function moveRow(
  type: RowType,
  rows: RowStore,
  { accountId, pageId, from, base, now }: Leaving,
  row: NewRow,
): string {
  const left = rows.find(type, accountId, from)
  if (!left) {
    const there = rows.findMoved(type, accountId, from)
    // Another window has moved it there.
    if (there?.deleted_at === null && there.page_id === pageId) return there.id
    throw conflict()
  }
  if (base !== fingerprintOf(JSON.parse(String(rows.reply(type, from))))) throw conflict()
  const id = addRow(type, rows, accountId, pageId, row, from)
  rows.remove(from, now)
  return id
}

function twinOf(type: RowType, rows: RowStore, accountId: string, pageId: string, row: NewRow) {
  const twins = rows.twins(type, accountId, pageId, row.created_at)
  const same = content(type, row)
  // Where another window has changed it since, its title tells.
  return (
    twins.find((twin) => content(type, twin.row) === same) ??
    twins.find((twin) => titleOf(twin.row) === titleOf(row))
  )
}
