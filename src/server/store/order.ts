import type { Database } from './database.ts'

/** Returns the ids in `wanted`, in their order, then all others as before. Unknown ids are ignored. */
function reordered(current: readonly string[], wanted: readonly string[]): string[] {
  const known = new Set(current)
  return [...new Set([...wanted.filter((id) => known.has(id)), ...current])]
}

/** Manages the column `position` of a table. Rows with the same value in the column `owner` form one list. */
export function createOrder(db: Database, table: 'spaces' | 'pages', owner: 'account_id' | 'space_id') {
  const list = db.prepare(`SELECT id FROM ${table} WHERE ${owner} = ? ORDER BY position`).pluck()
  const last = db.prepare(`SELECT coalesce(max(position), -1) FROM ${table} WHERE ${owner} = ?`).pluck()
  const place = db.prepare(`UPDATE ${table} SET position = ? WHERE id = ?`)

  return {
    next: (ownerId: string) => (last.get(ownerId) as number) + 1,
    arrange(ownerId: string, wanted: readonly string[]) {
      reordered(list.all(ownerId) as string[], wanted).forEach((id, position) => place.run(position, id))
    },
  }
}
