import type { PageEntry } from '@/workspace/spaces/SpacesProvider'
import type { Space } from '@/workspace/types'
import { pageType } from '@/workspace/pageTypes'

const MAX_TILES = 6

/** These pages only summarise or time the content of others. They are offered only if they were opened recently. */
const EXCLUDED_TYPES = ['dashboard', 'focus']

function fallbackPages(spaces: readonly Space[], recents: readonly PageEntry[]): PageEntry[] {
  const ids = new Set(recents.map(({ page }) => page.id))
  return spaces.flatMap((space) =>
    space.pages
      .filter(({ id, typeId }) => !ids.has(id) && !EXCLUDED_TYPES.includes(typeId))
      .map((page) => ({ space, page, type: pageType(page.typeId) })),
  )
}

/** The pages to offer at home: those opened last, then the others in the order of the sidebar. */
export function homeTiles(recents: readonly PageEntry[], spaces: readonly Space[]): PageEntry[] {
  return [...recents, ...fallbackPages(spaces, recents)].slice(0, MAX_TILES)
}
