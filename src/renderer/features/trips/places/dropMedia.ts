import type { PageOf } from '@/workspace/records/options'
import { workspace } from '@/workspace/spaces/api'
import type { Trip } from '../model'
import { deleteMedia } from './photoStore'

/** The photos that the places on all Trips pages name. Fails when one of them cannot be read. */
async function readNamed(pageOf: PageOf<Trip>): Promise<ReadonlySet<string>> {
  const pages = (await workspace.listSpaces()).flatMap((space) => space.pages)
  const lists = await Promise.all(
    pages.filter(({ typeId }) => typeId === 'trips').map(({ id }) => pageOf(id).read()),
  )
  return new Set(lists.flat().flatMap(({ places }) => places.flatMap(({ media }) => media)))
}

/**
 * Deletes photos that no place names any more: a copied page or an imported trip may show them as well. They stay when
 * that cannot be found out. Answers those that are still named.
 */
export async function dropMedia(ids: readonly string[], pageOf: PageOf<Trip>): Promise<readonly string[]> {
  try {
    const named = await readNamed(pageOf)
    await deleteMedia(ids.filter((id) => !named.has(id)))
    return ids.filter((id) => named.has(id))
  } catch {
    // Nobody misses the room that a few photos take.
    return []
  }
}
