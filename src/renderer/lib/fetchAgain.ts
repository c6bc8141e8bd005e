import { reachHost } from '@platform'
import { readJson, writeText } from './storage'

const PAUSE_MS = 1000
const MAX_PAUSE_MS = 30_000
/** For whose sake this window has been loaded anew. Code that is still missing then stays so. */
const KEY = 'nuvra:loaded-anew'

const mainScript = (page: Document) => page.querySelector('script[type="module"]')?.getAttribute('src')

/** Another program may have its port by now, whose page would take this one's place. */
async function askHost() {
  await reachHost()
  return fetch(location.href, { cache: 'no-store' })
}

/** The main script of the build that the host has now; undefined while it does not answer. */
async function hostBuild(): Promise<string | null | undefined> {
  const reply = await askHost().catch(() => null)
  if (!reply?.ok) return undefined
  return mainScript(new DOMParser().parseFromString(await reply.text(), 'text/html')) ?? null
}

let keyAt = 0
addEventListener('keydown', () => (keyAt = Date.now()), true)
const isTyping = () => Date.now() - keyAt < 2 * PAUSE_MS

/** Returns whether the window reloads. What was typed is kept, as over every reload. */
function loadAnew(reason: string): boolean {
  const stored = readJson(KEY, 'sessionStorage')
  const reasons: unknown[] = Array.isArray(stored) ? stored : []
  if (reasons.includes(reason) || !writeText(KEY, JSON.stringify([...reasons, reason]), 'sessionStorage'))
    return false
  location.reload()
  return true
}

/**
 * Fetches code that could not be had, once the host answers again. When that has another build by now, whose files
 * have other names, or when the browser remembers the failure, the page is loaded anew.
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
        // Loaded anew, below.
      }
    }
    if (isTyping()) continue
    if (loadAnew(`${build} ${String(load)}`)) return undefined
    pause = Math.min(2 * pause, MAX_PAUSE_MS)
  }
}
