import type { Database } from '../store/database.ts'

/** True when the page's type has rows and they were copied. */
export function copyRows(_db: Database, _accountId: string, _fromPageId: string, _toPageId: string): boolean {
  return false
}
