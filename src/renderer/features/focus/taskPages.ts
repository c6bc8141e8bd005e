import { pagesOfType } from '@/workspace/placedPages'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'

/** Every page of tasks, and the one that a focus page draws its shortlist from: the first while none is chosen. */
export function useTaskPages(chosenId: string | null) {
  const pages = pagesOfType(useSpaces().spaces, 'tasks')
  return { pages, source: pages.find(({ id }) => id === chosenId) ?? pages[0] }
}
