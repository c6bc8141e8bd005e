import { open } from 'node:fs/promises'
import type { Database } from './database.ts'

const SOON = 1_000

/**
 * A commit is in the operating system's hands at once and survives the death of this process. Call the result after
 * each, and a second later it also survives a dead battery, without anybody having waited for the disk.
 */
export function keepOnDisk(db: Database): () => void {
  if (db.memory) return () => undefined
  let waiting = false

  async function sync() {
    waiting = false
    try {
      const log = await open(`${db.name}-wal`)
      await log.datasync().finally(() => log.close())
    } catch {
      // The database was closed in the meantime, which writes everything out and removes the log.
    }
  }

  return () => {
    if (waiting) return
    waiting = true
    setTimeout(() => void sync(), SOON).unref()
  }
}
