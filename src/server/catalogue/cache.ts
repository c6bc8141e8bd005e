const KEPT_MS = 60 * 60_000

/**
 * Caches the last `size` results for an hour. Requests for the same key at the same time share one promise. Failures
 * are not cached.
 */
export function createCache<Value>(size: number, now: () => number) {
  const kept = new Map<string, { value: Promise<Value>; until: number }>()

  return {
    get(key: string, make: () => Promise<Value>): Promise<Value> {
      const known = kept.get(key)
      kept.delete(key)
      const entry = known && known.until > now() ? known : { value: make(), until: now() + KEPT_MS }
      kept.set(key, entry)
      if (entry !== known) {
        entry.value.catch(() => kept.get(key) === entry && kept.delete(key))
        const [oldest] = kept.keys()
        if (kept.size > size && oldest !== undefined) kept.delete(oldest)
      }
      return entry.value
    },
  }
}
