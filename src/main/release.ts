import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** The folder that holds `dist`, `resources` and, in a packaged copy, Node.js. */
export const root = dirname(dirname(import.meta.dirname))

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
