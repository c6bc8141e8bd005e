import { asRecord } from '@/lib/asRecord'
import { readJson, writeJson } from '@/lib/storage'

const KEY = 'nuvra:reminded'
const HOUR = 3_600_000
/** How long after its moment a reminder that nobody delivered is still shown. */
export const CATCH_UP_MS = 12 * HOUR

/** When each reminder was delivered, by its key. */
type Delivered = Readonly<Record<string, number>>

const loadFired = () => asRecord(readJson(KEY)) as Delivered

/** The host may be this early. */
const SLOP_MS = 500

export interface DeliveredStore {
  /** Takes in what other windows have delivered. */
  refresh: () => void
  /** An event that is moved within its day keeps the key of its reminder, which then comes again. */
  has: (reminder: { key: string; at: number }) => boolean
  add: (keys: readonly string[]) => void
}

/** Remembers deliveries across restarts, for as long as they could come up again. */
export function openDelivered(): DeliveredStore {
  let delivered = loadFired()
  return {
    refresh: () => (delivered = { ...delivered, ...loadFired() }),
    has: ({ key, at }) => (delivered[key] ?? -Infinity) >= at - SLOP_MS,
    add(keys) {
      const now = Date.now()
      const fresh = Object.entries({ ...delivered, ...loadFired() }).filter(
        ([, at]) => now - at <= 2 * CATCH_UP_MS,
      )
      delivered = Object.fromEntries([...fresh, ...keys.map((key) => [key, now] as const)])
      writeJson(KEY, delivered)
    },
  }
}
