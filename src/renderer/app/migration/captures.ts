import { provider } from '@/features/capture/data'
import type { Capture } from '@/features/capture/model'
import { readLocalCaptures } from './localCaptures'

const isSameCapture = (a: Capture, b: Capture) =>
  a.title === b.title && a.body === b.body && Date.parse(a.createdAt) === Date.parse(b.createdAt)

/**
 * Copies the captures of this machine to the account, the oldest first, and returns their number. The first parameter
 * maps their local ids to those on the server, and `save` stores it.
 */
export async function migrateCaptures(serverIds: Record<string, string>, save: () => void): Promise<number> {
  const local = readLocalCaptures().sort(
    (a, b) => Number(a.createdAt > b.createdAt) - Number(a.createdAt < b.createdAt),
  )
  const missing = local.filter(({ id }) => !Object.hasOwn(serverIds, id))
  // If the response to an earlier attempt was lost, the capture is on the server already.
  const onServer = missing.length > 0 ? await provider.list('') : []
  for (const capture of missing) {
    const match = onServer.find((stored) => isSameCapture(stored, capture))
    const stored =
      match ??
      (await provider.create('', {
        ...capture,
        createdAt: Number.isNaN(Date.parse(capture.createdAt)) ? '' : capture.createdAt,
        triagedTo: null,
        isSample: false,
      }))
    serverIds[capture.id] = stored.id
    save()
  }
  return local.length
}
