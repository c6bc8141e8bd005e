import { vi } from 'vitest'

/** From here to the end of the test, the browser's storage is full. */
export function fillStorage(): void {
  vi.stubGlobal('localStorage', {
    getItem: () => null,
    removeItem: () => undefined,
    clear: () => undefined,
    setItem: () => {
      throw new Error('full')
    },
  })
}
