import { vi } from 'vitest'

/** From here to the end of the test, the browser's storage is full; what it holds can still be read. */
export function fillStorage(): void {
  const kept = localStorage
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.getItem(key),
    removeItem: () => undefined,
    clear: () => undefined,
    setItem: () => {
      throw new Error('full')
    },
  })
}
