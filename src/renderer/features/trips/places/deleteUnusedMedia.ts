import type { PageOf } from '@/workspace/records/options'
import { workspace } from '@/workspace/spaces/api'
import type { Trip } from '../model'
import { deleteMedia } from './photoStore'

/** Returns the ids of all photos on all Trips pages. Rejects if one of the pages cannot be read. */
async function readUsedMedia(pageOf: PageOf<Trip>): Promise<ReadonlySet<string>> {
  const pages = (await workspace.listSpaces()).flatMap((space) => space.pages)
  const lists = await Promise.all(
    pages.filter(({ typeId }) => typeId === 'trips').map(({ id }) => pageOf(id).read()),
  )
  return new Set(lists.flat().flatMap(({ places }) => places.flatMap(({ media }) => media)))
}

/**
 * Deletes photos that no place shows any more: a copied page or an imported trip may still show them. Resolves to the
 * ids of those. If that cannot be checked, no photo is deleted.
 */
export async function deleteUnusedMedia(
  ids: readonly string[],
  pageOf: PageOf<Trip>,
): Promise<readonly string[]> {
  try {
    const used = await readUsedMedia(pageOf)
    await deleteMedia(ids.filter((id) => !used.has(id)))
    return ids.filter((id) => used.has(id))
  } catch {
    // The photos stay on this device, which does no harm.
    return []
  }
}
