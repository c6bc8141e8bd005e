const LIFETIME_MS = 60 * 60_000

/**
 * Caches the last `size` results for an hour. Requests for the same key at the same time share one promise. Failures
 * are not cached.
 */
export function createCache<Value>(size: number, now: () => number) {
  const entries = new Map<string, { value: Promise<Value>; until: number }>()

  return {
    get(key: string, load: () => Promise<Value>): Promise<Value> {
      const known = entries.get(key)
      entries.delete(key)
      const entry = known && known.until > now() ? known : { value: load(), until: now() + LIFETIME_MS }
      entries.set(key, entry)
      if (entry !== known) {
        entry.value.catch(() => entries.get(key) === entry && entries.delete(key))
        const [oldest] = entries.keys()
        if (entries.size > size && oldest !== undefined) entries.delete(oldest)
      }
      return entry.value
    },
  }
}
