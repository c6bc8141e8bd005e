import { vi } from 'vitest'

/** Fakes the browser's locks, for tests with several windows. */
export function fakeLocks() {
  const held = new Map<string, number>()
  const waiting: (() => void)[] = []
  let now = 0
  const locks = {
    query: () => Promise.resolve({ held: [...held.keys()].map((name) => ({ name })) }),
    /** With options, a lock that is not free is refused. Without them, this waits for it. */
    async request(name: string, ...rest: unknown[]) {
      const window = now
      while (rest.length === 1 && held.has(name)) await new Promise<void>((resolve) => waiting.push(resolve))
      const isFree = !held.has(name)
      if (isFree) held.set(name, window)
      const result = await (rest.at(-1) as (lock: object | null) => unknown)(isFree ? {} : null)
      if (isFree) held.delete(name)
      waiting.splice(0).forEach((resolve) => resolve())
      return result
    },
  }
  vi.spyOn(navigator, 'locks', 'get').mockReturnValue(locks)
  return {
    /** All locks that are requested from now on belong to this window. */
    use: (window: number) => void (now = window),
    /** Releases the locks of a window, as the browser does after a crash. */
    crash(window: number) {
      for (const [name, owner] of held) if (owner === window) held.delete(name)
    },
  }
}
