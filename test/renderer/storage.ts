import { vi } from 'vitest'

/**
 * From here to the end of the test, the browser's storage is full; what it holds can still be read. With a key given
 * there is room for everything but what is kept under that one.
 */
export function fillStorage(only?: string): void {
  const kept = localStorage
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.getItem(key),
    removeItem: () => undefined,
    clear: () => undefined,
    setItem: (key: string, text: string) => {
      if (only === undefined || key === only) throw new Error('full')
      kept.setItem(key, text)
    },
  })
}

/** From here to the end of the test, the browser's storage holds so many characters and no more. */
export function limitStorage(most: number): void {
  const kept = localStorage
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.getItem(key),
    removeItem: (key: string) => kept.removeItem(key),
    clear: () => kept.clear(),
    setItem(key: string, text: string) {
      const others = Object.entries(kept).filter(([other]) => other !== key)
      if ([...others, [key, text]].flat().join('').length > most) throw new Error('full')
      kept.setItem(key, text)
    },
  })
}
