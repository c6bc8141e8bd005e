import { provider } from '@/features/capture/data'
import type { Capture } from '@/features/capture/model'
import { readLocalCaptures } from './localCaptures'

const sameThought = (a: Capture, b: Capture) =>
  a.title === b.title && a.body === b.body && Date.parse(a.createdAt) === Date.parse(b.createdAt)

/**
 * Brings this machine's captures to the account, the oldest first, and answers their number. `made` holds the server's
 * ids by the local ones; `save` keeps it.
 */
export async function migrateCaptures(made: Record<string, string>, save: () => void): Promise<number> {
  const local = readLocalCaptures().sort(
    (a, b) => Number(a.createdAt > b.createdAt) - Number(a.createdAt < b.createdAt),
  )
  const missing = local.filter(({ id }) => !Object.hasOwn(made, id))
  // An answer that got lost left a capture on the server whose id is not known here.
  const there = missing.length > 0 ? await provider.list('') : []
  for (const capture of missing) {
    const known = there.find((stored) => sameThought(stored, capture))
    const stored =
      known ??
      (await provider.create('', {
        ...capture,
        createdAt: Number.isNaN(Date.parse(capture.createdAt)) ? '' : capture.createdAt,
        triagedTo: null,
        isSample: false,
      }))
    made[capture.id] = stored.id
    save()
  }
  return local.length
}
