import type { Database } from '../store/database.ts'
import { createRowStore } from './store.ts'
import { rowTypes } from './rowTypes.ts'

/** Copies a page's rows to another page of the account; false when the page's type has none. */
export function copyRows(db: Database, accountId: string, fromPageId: string, toPageId: string): boolean {
  const typeId = db
    .prepare('SELECT type_id FROM pages WHERE id = ? AND account_id = ?')
    .pluck()
    .get(fromPageId, accountId)
  const type = rowTypes.find(({ name }) => name === typeId)
  if (!type) return false
  const rows = createRowStore(db)
  for (const { position, row } of rows.ofPage(type, fromPageId)) {
    rows.add(type, accountId, toPageId, { ...row, ...type.copied?.(row) }, position)
  }
  return true
}
