import { accessSync, constants } from 'node:fs'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'

export interface Folders {
  /** The user's data: the server's database, the audio library, the tokens. */
  data: string
  /** Holds the key that encrypts the tokens, apart from them. */
  config: string
  /** The desktop's own settings. A trial run with a data folder of its own has none and leaves them alone. */
  desktop: { applications: string; autostart: string } | null
  /** Holds the socket by which a second launch finds the first. */
  runtime: string
}

export function userFolders(env: NodeJS.ProcessEnv = process.env): Folders {
  const data = env['XDG_DATA_HOME'] || join(homedir(), '.local', 'share')
  const config = env['XDG_CONFIG_HOME'] || join(homedir(), '.config')
  const own = env['NUVRA_DATA_DIR']
  return {
    data: own ? resolve(own) : join(data, 'nuvra'),
    config: join(config, 'nuvra'),
    desktop: own ? null : { applications: join(data, 'applications'), autostart: join(config, 'autostart') },
    runtime:
      ownFolder(env['XDG_RUNTIME_DIR']) ?? join(env['XDG_CACHE_HOME'] || join(homedir(), '.cache'), 'nuvra'),
  }
}

/** Whoever becomes another user in a terminal keeps the folder of the one before. */
function ownFolder(path: string | undefined): string | null {
  try {
    accessSync(path ?? '', constants.W_OK)
    return path || null
  } catch {
    return null
  }
}
