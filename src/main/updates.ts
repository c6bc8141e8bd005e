import type { Shell } from '../shell/port.ts'
import { deleteOldVersions, downloadUpdate, findUpdate, installUpdate } from './updateFiles.ts'
import type { Install } from './release.ts'

const FIRST_CHECK_MS = 10_000
const CHECK_INTERVAL_MS = 4 * 60 * 60 * 1000

export interface Updates {
  /** Installs the downloaded update, if any. The next start uses it. */
  installDownloaded: () => void
  stop: () => void
}

interface UpdateOptions {
  install: Install | null
  /** Quits Nuvra, which installs the update, and starts it again. */
  restart: () => void
}

/** Checks for new releases regularly. Does nothing if Nuvra runs from the sources or has no release feed. */
export function registerUpdater(shell: Pick<Shell, 'notify'>, { install, restart }: UpdateOptions): Updates {
  if (!install?.feed) return { installDownloaded() {}, stop() {} }
  let downloaded: string | null = null
  /** The latest release that needs no further download. */
  let latest = install.version
  let announced = false

  async function check(copy: Install) {
    try {
      const release = await findUpdate(copy.feed, latest)
      if (!release) return
      const canRun = await downloadUpdate(copy, release)
      latest = release.version
      if (!canRun) throw new Error(`Nuvra ${release.version} cannot run on this system`)
      downloaded = release.version
      await deleteOldVersions(copy, downloaded)
      if (announced) return
      announced = await shell.notify({
        title: `Nuvra ${release.version} is ready`,
        body: 'Click to restart now, or it installs the next time you quit.',
        onClick: restart,
      })
    } catch (error) {
      warn(error)
    }
  }

  const first = setTimeout(() => void check(install), FIRST_CHECK_MS)
  const regular = setInterval(() => void check(install), CHECK_INTERVAL_MS)
  return {
    installDownloaded() {
      try {
        if (downloaded) installUpdate(install, downloaded)
      } catch (error) {
        warn(error)
      }
    },
    stop() {
      clearTimeout(first)
      clearInterval(regular)
    },
  }
}

function warn(error: unknown) {
  console.warn(`update check failed: ${error instanceof Error ? error.message : String(error)}`)
}
