import { closeSync, mkdirSync, openSync, statSync } from 'node:fs'
import { dirname } from 'node:path'
import Sqlite from 'better-sqlite3'
import { DataFault } from '../DataFault.ts'
import { eraseDeletedData } from './erase.ts'
import { migrate, type Migration } from './migrate.ts'

export type Database = Sqlite.Database

/** Opens the database, a file or ':memory:', and brings its tables up to date. Throws a `DataFault` if that fails. */
export function openDatabase(file: string, migrations: readonly Migration[]): Database {
  let db: Database | undefined
  try {
    if (file !== ':memory:') prepare(file)
    db = new Sqlite(file)
    db.pragma('journal_mode = WAL')
    if (isTruncated(db)) throw new Sqlite.SqliteError('its last bytes are missing', 'SQLITE_IOERR_SHORT_READ')
    // Commits do not wait for the disk; `createDiskSync` writes them to it afterwards.
    db.pragma('synchronous = NORMAL')
    db.pragma('foreign_keys = ON')
    db.pragma('busy_timeout = 5000')
    db.pragma('cache_size = -32000')
    db.pragma('secure_delete = ON')
    migrate(db, migrations)
    eraseDeletedData(db)
    return db
  } catch (error) {
    db?.close()
    throw new DataFault(file, error)
  }
}

/**
 * Creates the file for the current user only. Throws if an existing one cannot be read and written, where SQLite alone
 * would open it for reading.
 */
function prepare(file: string) {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
  closeSync(openSync(file, 'a+', 0o600))
}

/**
 * Whether the end of the file is missing. The next write would fill it with empty bytes and hide the damage. If there
 * is a log, the missing part may still be in it: a full disk can stop SQLite from copying it into the file, which it
 * does later.
 */
function isTruncated(db: Database) {
  if (db.memory || statSync(`${db.name}-wal`, { throwIfNoEntry: false })?.size) return false
  return statSync(db.name).size % (db.pragma('page_size', { simple: true }) as number) !== 0
}
