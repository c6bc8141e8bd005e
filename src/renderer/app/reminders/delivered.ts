import { readJson, writeJson } from '@/lib/storage'

const KEY = 'nuvra:reminded'
const HOUR = 3_600_000
/** How long after its moment a reminder that nobody delivered is still shown. */
export const CATCH_UP_MS = 12 * HOUR

/** When each reminder was delivered, by its key. */
type Delivered = Readonly<Record<string, number>>

function loadFired(): Delivered {
  const stored = readJson(KEY)
  return typeof stored === 'object' && stored !== null && !Array.isArray(stored) ? (stored as Delivered) : {}
}

export interface DeliveredStore {
  has: (key: string) => boolean
  add: (keys: readonly string[]) => void
}

/** Remembers deliveries across restarts, for as long as they could come up again. */
export function openDelivered(): DeliveredStore {
  let delivered = loadFired()
  return {
    has: (key) => Object.hasOwn(delivered, key),
    add(keys) {
      const now = Date.now()
      const fresh = Object.entries(delivered).filter(([, at]) => now - at <= 2 * CATCH_UP_MS)
      delivered = Object.fromEntries([...fresh, ...keys.map((key) => [key, now] as const)])
      writeJson(KEY, delivered)
    },
  }
}
