import { vi } from 'vitest'

/** The application opens its database only once, so all tests share this content. */
const kept = new Map<string, Blob>()

const media = {
  put: (value: Blob, key: string) => void kept.set(key, value),
  get: (key: string) => ({ result: kept.get(key) }),
  getAllKeys: () => ({ result: [...kept.keys()] }),
  delete: (key: string) => ({ result: void kept.delete(key) }),
}

const soon = <Request extends object>(request: Request, event: string) => {
  queueMicrotask(() => (request as Record<string, () => void>)[event]?.())
  return request
}

/** Empties the fake database of photos, and returns its content by id. */
export function mediaStore(): Map<string, Blob> {
  kept.clear()
  const transaction = () => soon({ objectStore: () => media }, 'oncomplete')
  vi.stubGlobal('indexedDB', { open: () => soon({ result: { transaction } }, 'onsuccess') })
  return kept
}
