import { pagesOfType } from '@/workspace/placedPages'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'

/** All task pages, and the one that the shortlist of a focus page comes from: the chosen page, or else the first. */
export function useTaskPages(chosenId: string | null) {
  const pages = pagesOfType(useSpaces().spaces, 'tasks')
  return { pages, source: pages.find(({ id }) => id === chosenId) ?? pages[0] }
}
