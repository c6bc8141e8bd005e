import { accessSync, constants } from 'node:fs'
import { homedir } from 'node:os'
import { isAbsolute, join, resolve } from 'node:path'

export interface Folders {
  /** The user's data: the server's database, the audio library, the tokens. */
  data: string
  /** Holds the key that encrypts the tokens, so that the two are not stored together. */
  config: string
  /**
   * Where the desktop looks for application menu entries and autostart entries. Null if NUVRA_DATA_DIR is set: a trial
   * run must not change them.
   */
  desktop: { applications: string; autostart: string } | null
  /** Holds the socket through which a second launch reaches the running application. */
  runtime: string
}

/** Throws if NUVRA_DATA_DIR is not a full path. For example, systemd does not replace "~" by the home folder. */
export function userFolders(env: NodeJS.ProcessEnv = process.env): Folders {
  const data = env['XDG_DATA_HOME'] || join(homedir(), '.local', 'share')
  const config = env['XDG_CONFIG_HOME'] || join(homedir(), '.config')
  const own = env['NUVRA_DATA_DIR']
  if (own && !isAbsolute(own)) {
    throw new Error(`NUVRA_DATA_DIR must begin with “/”. “${own}” would be the folder ${resolve(own)}.`)
  }
  return {
    data: resolve(own || join(data, 'nuvra')),
    config: join(config, 'nuvra'),
    desktop: own ? null : { applications: join(data, 'applications'), autostart: join(config, 'autostart') },
    runtime:
      writableFolder(env['XDG_RUNTIME_DIR']) ??
      join(env['XDG_CACHE_HOME'] || join(homedir(), '.cache'), 'nuvra'),
  }
}

/**
 * Returns the folder if this user may write to it. After `su` in a terminal, XDG_RUNTIME_DIR still names the folder of
 * the previous user.
 */
function writableFolder(path: string | undefined): string | null {
  try {
    accessSync(path ?? '', constants.W_OK)
    return path || null
  } catch {
    return null
  }
}
