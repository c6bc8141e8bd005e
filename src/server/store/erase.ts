import type { Database } from './database.ts'

/** The file's `user_version` when it contains no deleted data. Older versions of Nuvra never set it. */
const CLEAN = 1

const SOON = 1_000
const PAUSE = 60 * 60_000

/**
 * Marks the file as containing deleted data, in the same transaction as the deletion. If the file is not rewritten
 * afterwards, the next start does it.
 */
export const markForErasure = (db: Database) => db.pragma('user_version = 0')

/**
 * Removes deleted data from the file and its log. SQLite overwrites data when it is deleted, but older copies stay
 * where it has moved rows around. Only rewriting the whole file removes them.
 */
export function eraseDeletedData(db: Database, rewrite = true) {
  if (db.memory) return
  try {
    if (rewrite && db.pragma('user_version', { simple: true }) !== CLEAN) {
      db.exec('VACUUM')
      db.pragma(`user_version = ${CLEAN}`)
    }
    db.pragma('wal_checkpoint(TRUNCATE)')
  } catch {
    // Rewriting takes as much free space as the data itself. Without it, the database still works.
  }
}

/**
 * Returns a function to call after a deletion that was marked with `markForErasure`. The server cannot respond while
 * the file is rewritten, so that happens at most once an hour.
 */
export function createEraser(db: Database): () => void {
  let isPaused = false
  let isRequested = false

  function erase() {
    eraseDeletedData(db, !isPaused)
    if (isPaused) return
    isPaused = true
    isRequested = false
    setTimeout(() => {
      isPaused = false
      if (isRequested) erase()
    }, PAUSE).unref()
  }

  return () => {
    isRequested = true
    setTimeout(erase, SOON).unref()
  }
}
