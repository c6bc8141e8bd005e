import type { Database } from './database.ts'

/** What the file's `user_version` says once nothing deleted is left in it; older versions of Nuvra never set it. */
const CLEAN = 1

const SOON = 1_000
const REST = 60 * 60_000

/** Part of a deletion that must leave no trace: if what follows it fails, the next start does it. */
export const noteTraces = (db: Database) => db.pragma('user_version = 0')

/**
 * Takes deleted words out of the file and its log. Overwriting them as they are deleted leaves some behind, from when
 * the database moved its rows about: only a file that is written anew has none.
 */
export function eraseTraces(db: Database, anew = true) {
  if (db.memory) return
  try {
    if (anew && db.pragma('user_version', { simple: true }) !== CLEAN) {
      db.exec('VACUUM')
      db.pragma(`user_version = ${CLEAN}`)
    }
    db.pragma('wal_checkpoint(TRUNCATE)')
  } catch {
    // It takes as much room again as the data, which is of use without it, too.
  }
}

/**
 * Call the result after each such deletion. Nobody is served while the file is written anew, so it then rests for an
 * hour, however many there are.
 */
export function createEraser(db: Database): () => void {
  let isResting = false
  let isAsked = false

  function erase() {
    eraseTraces(db, !isResting)
    if (isResting) return
    isResting = true
    isAsked = false
    setTimeout(() => {
      isResting = false
      if (isAsked) erase()
    }, REST).unref()
  }

  return () => {
    isAsked = true
    setTimeout(erase, SOON).unref()
  }
}
