import type { Database } from '../store/database.ts'

export interface SeededPage {
  id: string
  typeId: string
}

/** Fills new pages with the example rows of their type. */
export function seedRows(_db: Database, _accountId: string, _pages: readonly SeededPage[], _today: string) {}
