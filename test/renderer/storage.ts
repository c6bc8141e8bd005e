import { vi } from 'vitest'

/** Takes the place of the browser's storage to the end of the test. What isn't given works as it does. */
function replaceStorage(own: Partial<Storage>) {
  const kept = localStorage
  const get = (_: Storage, name: string | symbol): unknown =>
    Reflect.get(own, name) ?? (Reflect.get(kept, name) as () => void).bind(kept)
  vi.stubGlobal('localStorage', new Proxy(kept, { get }))
}

/**
 * From here to the end of the test, the browser's storage is full; what it holds can still be read. With a key given
 * there is room for everything but what is kept under that one.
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

/** From here to the end of the test, the browser's storage holds so many characters and no more. */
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
