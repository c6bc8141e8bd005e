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
