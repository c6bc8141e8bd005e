import { waitForHost } from '@platform'
import { readJson, writeText } from './storage'

const PAUSE_MS = 1000
const MAX_PAUSE_MS = 30_000
/** The reasons for which this window has been reloaded. It does not reload twice for the same one. */
const KEY = 'nuvra:loaded-anew'

const mainScript = (page: Document) => page.querySelector('script[type="module"]')?.getAttribute('src')

/** Waits for the host first. Without the host, another program may use its port and would respond instead. */
async function fetchDocument() {
  await waitForHost()
  return fetch(location.href, { cache: 'no-store' })
}

/** Returns the main script of the host's current build, or undefined while the host does not respond. */
async function hostBuild(): Promise<string | null | undefined> {
  const response = await fetchDocument().catch(() => null)
  if (!response?.ok) return undefined
  return mainScript(new DOMParser().parseFromString(await response.text(), 'text/html')) ?? null
}

let keyAt = 0
addEventListener('keydown', () => (keyAt = Date.now()), true)
const isTyping = () => Date.now() - keyAt < 2 * PAUSE_MS

/**
 * Reloads the window, unless it has been reloaded for the same reason before. Returns whether it reloads. Typed text is
 * kept, as in every reload.
 */
function reloadOnce(reason: string): boolean {
  const stored = readJson(KEY, 'sessionStorage')
  const reasons: unknown[] = Array.isArray(stored) ? stored : []
  if (reasons.includes(reason) || !writeText(KEY, JSON.stringify([...reasons, reason]), 'sessionStorage'))
    return false
  location.reload()
  return true
}

/**
 * Loads code that could not be fetched, as soon as the host responds again. Reloads the window if the host has a new
 * build by then, whose files have other names, or if the browser remembers the failure. Resolves to undefined when the
 * window reloads or `isWanted` returns false.
 */
export async function fetchAgain<Code>(
  load: () => Promise<Code>,
  isWanted: () => boolean,
): Promise<Code | undefined> {
  let pause = PAUSE_MS
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, pause))
    if (!isWanted()) return undefined
    const build = await hostBuild()
    if (build === undefined) continue
    if (build === (mainScript(document) ?? null)) {
      try {
        return await load()
      } catch {
        // The window is reloaded below.
      }
    }
    if (isTyping()) continue
    if (reloadOnce(`${build} ${String(load)}`)) return undefined
    pause = Math.min(2 * pause, MAX_PAUSE_MS)
  }
}
