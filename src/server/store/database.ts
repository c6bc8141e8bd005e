import { closeSync, mkdirSync, openSync, statSync } from 'node:fs'
import { dirname } from 'node:path'
import Sqlite from 'better-sqlite3'
import { DataFault } from '../DataFault.ts'
import { eraseTraces } from './erase.ts'
import { migrate, type Migration } from './migrate.ts'

export type Database = Sqlite.Database

/** Opens the one file that holds everything (or ':memory:') and brings its tables up to date. */
export function openDatabase(file: string, migrations: readonly Migration[]): Database {
  let db: Database | undefined
  try {
    if (file !== ':memory:') prepare(file)
    db = new Sqlite(file)
    db.pragma('journal_mode = WAL')
    if (isCut(db)) throw new Sqlite.SqliteError('its last bytes are missing', 'SQLITE_IOERR_SHORT_READ')
    // No commit waits for the disk; `keepOnDisk` sees to that afterwards.
    db.pragma('synchronous = NORMAL')
    db.pragma('foreign_keys = ON')
    db.pragma('busy_timeout = 5000')
    db.pragma('cache_size = -32000')
    db.pragma('secure_delete = ON')
    migrate(db, migrations)
    eraseTraces(db)
    return db
  } catch (error) {
    db?.close()
    throw new DataFault(file, error)
  }
}

/** Makes the file for its user alone, or finds out whether it can be read and written: the database tries less. */
function prepare(file: string) {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
  closeSync(openSync(file, 'a+', 0o600))
}

/**
 * The next write would make a file that lacks its last bytes whole with empty ones, and nobody would learn of the damage.
 * Where there is a log, a full disk may have stopped it from getting there, and it still does.
 */
function isCut(db: Database) {
  if (db.memory || statSync(`${db.name}-wal`, { throwIfNoEntry: false })?.size) return false
  return statSync(db.name).size % (db.pragma('page_size', { simple: true }) as number) !== 0
}
