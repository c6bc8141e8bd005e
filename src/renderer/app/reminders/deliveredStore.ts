import { asRecord } from '@/lib/asRecord'
import { readJson, writeJson } from '@/lib/storage'

const KEY = 'nuvra:reminded'
const HOUR = 3_600_000
/** How long a missed reminder is still shown after its time. */
export const CATCH_UP_MS = 12 * HOUR

/** When each reminder was delivered, by its key. */
type Delivered = Readonly<Record<string, number>>

const loadDelivered = () => asRecord(readJson(KEY)) as Delivered

/** The host may show a reminder this much too early. */
const SLOP_MS = 500

export interface DeliveredStore {
  /** Reads which reminders other windows have delivered. */
  refresh: () => void
  /**
   * Whether a reminder was delivered for its current time. If an event is moved within its day, its reminder keeps the
   * same key, but has to be shown again.
   */
  has: (reminder: { key: string; at: number }) => boolean
  add: (keys: readonly string[]) => void
}

/** Stores which reminders were delivered, for as long as they could be shown again. */
export function openDeliveredStore(): DeliveredStore {
  let delivered = loadDelivered()
  return {
    refresh: () => (delivered = { ...delivered, ...loadDelivered() }),
    has: ({ key, at }) => (delivered[key] ?? -Infinity) >= at - SLOP_MS,
    add(keys) {
      const now = Date.now()
      const fresh = Object.entries({ ...delivered, ...loadDelivered() }).filter(
        ([, at]) => now - at <= 2 * CATCH_UP_MS,
      )
      delivered = Object.fromEntries([...fresh, ...keys.map((key) => [key, now] as const)])
      writeJson(KEY, delivered)
    },
  }
}
