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
  const originals = rows.ofPage(type, fromPageId)
  const copies = new Map(
    originals.map(({ id, position, row }) => [
      id,
      rows.add(type, accountId, toPageId, { ...row, ...type.copied?.(row) }, position),
    ]),
  )
  // The copy of a repeating task links to the copy of its next repetition.
  for (const { id, next_id } of originals) {
    const [copy, next] = [copies.get(id), copies.get(next_id ?? '')]
    if (copy && next) rows.setNext(copy, next)
  }
}
