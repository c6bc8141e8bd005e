import { recordsOf } from '@/app/features'
import { queryClient } from '@/lib/queryClient'
import type { Page } from '@/workspace/types'

export const hasOwnData = (typeId: string): boolean => recordsOf(typeId) !== undefined

/** Empties pages one after another, or fills them with examples. Gives how many it was; one that fails keeps its rows. */
export async function resetAllPages(pages: readonly Page[], sample: boolean): Promise<number> {
  let count = 0
  for (const { id, typeId } of pages) {
    const load = recordsOf(typeId)
    if (!load) continue
    try {
      await (await load()).reset(id, sample)
      count++
    } catch (error) {
      console.error(`Could not reset ${typeId} page ${id}`, error)
    }
  }
  await queryClient.invalidateQueries()
  return count
}
