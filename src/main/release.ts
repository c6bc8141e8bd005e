import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** The folder that holds `dist`, `resources` and, in a packaged copy, Node.js. */
export const root = dirname(dirname(import.meta.dirname))

/** A packaged copy: `folder` holds the launcher, every version's own folder and `current`, which names one of them. */
export interface Install {
  folder: string
  launcher: string
  version: string
  /** Where releases are looked for; empty without any. */
  feed: string
}

/** The packaged copy that this program belongs to; null in a run from the sources. */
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
