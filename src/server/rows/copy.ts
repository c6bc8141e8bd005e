import type { Database } from '../store/database.ts'
import { createRowStore } from './store.ts'
import { rowTypes } from './rowTypes.ts'

const rowTypeOf = (typeId: unknown) => rowTypes.find(({ name }) => name === typeId)

export const hasRows = (typeId: string) => rowTypeOf(typeId) !== undefined

/** Copies a page's rows, if its type has any, to another page of the account. */
export function copyRows(db: Database, accountId: string, fromPageId: string, toPageId: string): void {
  const typeId = db
    .prepare('SELECT type_id FROM pages WHERE id = ? AND account_id = ?')
    .pluck()
    .get(fromPageId, accountId)
  const type = rowTypeOf(typeId)
  if (!type) return
  const rows = createRowStore(db)
  const copies = new Map<string, string>()
  const nextIds = new Map<string, string | null>()
  // One at a time, since all of them might not fit into the memory.
  for (const { id, position } of rows.placesOf(type, fromPageId)) {
    const original = rows.find(type, accountId, id)
    if (!original) continue
    const { row, next_id } = original
    copies.set(id, rows.add(type, accountId, toPageId, { ...row, ...type.copied?.(row) }, position))
    nextIds.set(id, next_id)
  }
  // The copy of a repeating task links to the copy of its next repetition.
  for (const [id, copy] of copies) {
    const next = copies.get(nextIds.get(id) ?? '')
    if (next) rows.setNext(copy, next)
  }
}
