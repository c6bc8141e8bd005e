import { execFile } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { promisify } from 'node:util'

/** The folder that holds `dist`, `resources` and, in a packaged copy, Node.js. */
export const root = dirname(dirname(import.meta.dirname))

const CHECK_MS = 10_000

/** A packaged copy. `folder` contains the launcher, a folder for each version, and `current`, a link to one of them. */
export interface Install {
  folder: string
  launcher: string
  version: string
  /** The address of the release feed, or an empty string if there is none. */
  feed: string
}

/** Returns the packaged copy that this program belongs to, or null if it runs from the sources. */
export function findInstall(): Install | null {
  const file = join(root, 'release.json')
  if (!existsSync(file)) return null
  const { version, feed } = JSON.parse(readFileSync(file, 'utf8')) as { version: string; feed?: string }
  const folder = dirname(dirname(root))
  return {
    folder,
    launcher: join(folder, 'nuvra'),
    version,
    feed: process.env['NUVRA_UPDATE_URL'] || feed || '',
  }
}

/**
 * Whether a packaged version, in its own folder, can run on this machine: its Node.js has to open a database. A package
 * that was made on a newer system may need a newer C library.
 */
export async function canRunHere(program: string): Promise<boolean> {
  try {
    const options = { cwd: program, timeout: CHECK_MS }
    const { stdout } = await promisify(execFile)(join(program, 'node'), ['check.js'], options)
    // The exit code is not enough: an empty file also "runs" successfully, as an empty shell script.
    return stdout.trim() === 'ready'
  } catch {
    return false
  }
}
