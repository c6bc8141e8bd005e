import type { PageOf } from '@/workspace/records/options'
import { provider } from '@/workspace/spaces/readTree'
import type { Trip } from '../model'
import { deleteMedia } from './photoStore'

/**
 * Deletes photos that have left a place. A copied page or an imported trip may show them as well: one goes only when no
 * place names it any more, and stays when that cannot be found out.
 */
export async function dropMedia(ids: readonly string[], pageOf: PageOf<Trip>): Promise<void> {
  try {
    const pages = (await provider.listSpaces()).flatMap((space) => space.pages)
    const lists = await Promise.all(
      pages.filter(({ typeId }) => typeId === 'trips').map(({ id }) => pageOf(id).read()),
    )
    const named = new Set(lists.flat().flatMap(({ places }) => places.flatMap(({ media }) => media)))
    await deleteMedia(ids.filter((id) => !named.has(id)))
  } catch {
    // Nobody misses the room that a few photos take.
  }
}
