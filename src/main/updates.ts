import type { Shell } from '../shell/port.ts'
import { downloadUpdate, findUpdate, installUpdate } from './updateFiles.ts'
import type { Install } from './release.ts'

const FIRST_CHECK_MS = 10_000
const EVERY = 4 * 60 * 60 * 1000

export interface Updates {
  /** Puts a downloaded update in place; the next start runs it. */
  installDownloaded: () => void
  stop: () => void
}

interface UpdateOptions {
  install: Install | null
  /** Ends Nuvra, which installs the update, and starts it again. */
  restart: () => void
}

/** Looks for releases now and then. Does nothing in a run from the sources or without a release feed. */
export function registerUpdater(shell: Pick<Shell, 'notify'>, { install, restart }: UpdateOptions): Updates {
  if (!install?.feed) return { installDownloaded() {}, stop() {} }
  let downloaded: string | null = null
  let noticed = false

  async function check(copy: Install) {
    try {
      const release = await findUpdate(copy.feed, downloaded ?? copy.version)
      if (!release) return
      await downloadUpdate(copy, release)
      downloaded = release.version
      if (noticed) return
      noticed = await shell.notify({
        title: `Nuvra ${release.version} is ready`,
        body: 'Click to restart now, or it installs the next time you quit.',
        onClick: restart,
      })
    } catch (error) {
      warn(error)
    }
  }

  const first = setTimeout(() => void check(install), FIRST_CHECK_MS)
  const regular = setInterval(() => void check(install), EVERY)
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
