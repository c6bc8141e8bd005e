import { recordsOf } from '@/app/features'
import { queryClient } from '@/lib/queryClient'
import type { Page } from '@/workspace/types'

export const hasOwnData = (typeId: string): boolean => recordsOf(typeId) !== undefined

/**
 * Deletes all rows of these pages or, with `sample`, replaces them by examples. Pages that fail keep their rows.
 * Returns how many pages have succeeded.
 */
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
