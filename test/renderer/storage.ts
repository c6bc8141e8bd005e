import { vi } from 'vitest'

/** Replaces members of the browser's storage until the end of the test. All others work as before. */
function replaceStorage(own: Partial<Storage>) {
  const kept = localStorage
  const get = (_: Storage, name: string | symbol): unknown =>
    Reflect.get(own, name) ?? (Reflect.get(kept, name) as () => void).bind(kept)
  vi.stubGlobal('localStorage', new Proxy(kept, { get }))
}

/**
 * Makes the browser's storage full until the end of the test. What it holds can still be read. With `only`, it has no
 * room for this key, but for all others.
 */
export function fillStorage(only?: string): void {
  const kept = localStorage
  replaceStorage({
    removeItem: () => undefined,
    clear: () => undefined,
    setItem(key, text) {
      if (only === undefined || key === only) throw new Error('full')
      kept.setItem(key, text)
    },
  })
}

/** Limits the browser's storage to this number of characters until the end of the test. */
export function limitStorage(most: number): void {
  const kept = localStorage
  replaceStorage({
    setItem(key, text) {
      const others = Object.entries(kept).filter(([other]) => other !== key)
      if ([...others, [key, text]].flat().join('').length > most) throw new Error('full')
      kept.setItem(key, text)
    },
  })
}
