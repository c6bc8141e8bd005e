import type { Database } from './database.ts'

/** How long keys are stored: as long as a window may retry a request. */
const LIFETIME = 30 * 24 * 60 * 60 * 1000

/**
 * The idempotency keys of past requests, each with the row that it wrote. A request whose response was lost can be sent
 * again.
 */
export function createIdempotencyKeys(db: Database) {
  const find = db.prepare('SELECT row_id FROM answers WHERE account_id = ? AND key = ?').pluck()
  const add = db.prepare('INSERT INTO answers (account_id, key, row_id, given_at) VALUES (?, ?, ?, ?)')
  const forget = db.prepare('DELETE FROM answers WHERE given_at < ?')

  return {
    rowOf: (accountId: string, key: string) => find.get(accountId, key) as string | undefined,
    remember(accountId: string, key: string, rowId: string, now: number) {
      forget.run(now - LIFETIME)
      add.run(accountId, key, rowId, now)
    },
  }
}
