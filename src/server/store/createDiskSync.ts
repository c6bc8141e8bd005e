import { open } from 'node:fs/promises'
import type { Database } from './database.ts'

const SOON = 1_000

/**
 * Returns a function to call after each commit. A commit survives a crash of this process at once, but a power failure
 * only when the log has been written to the disk. This happens a second later, so that no request waits for it.
 */
export function createDiskSync(db: Database): () => void {
  if (db.memory) return () => undefined
  let waiting = false

  async function sync() {
    waiting = false
    try {
      const log = await open(`${db.name}-wal`)
      await log.datasync().finally(() => log.close())
    } catch {
      // The database was closed in the meantime, which writes everything to the disk and removes the log.
    }
  }

  return () => {
    if (waiting) return
    waiting = true
    setTimeout(() => void sync(), SOON).unref()
  }
}
