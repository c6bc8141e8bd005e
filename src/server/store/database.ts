import { chmodSync, mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import Sqlite from 'better-sqlite3'
import { migrate, type Migration } from './migrate.ts'

export type Database = Sqlite.Database

/** Opens the one file that holds everything (or ':memory:') and brings its tables up to date. */
export function openDatabase(file: string, migrations: readonly Migration[]): Database {
  if (file !== ':memory:') mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
  const db = new Sqlite(file)
  try {
    if (file !== ':memory:') chmodSync(file, 0o600)
    db.pragma('journal_mode = WAL')
    // No commit waits for the disk; `keepOnDisk` sees to that afterwards.
    db.pragma('synchronous = NORMAL')
    db.pragma('foreign_keys = ON')
    db.pragma('busy_timeout = 5000')
    db.pragma('cache_size = -32000')
    migrate(db, migrations)
  } catch (error) {
    db.close()
    throw error
  }
  return db
}
