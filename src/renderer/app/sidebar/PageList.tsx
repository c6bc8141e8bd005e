/*
 * Draws the pages of a space as rows, and passes each new order of ids from the drag hook to the
 * spaces provider.
 */
import { useReorderDrag } from '@/lib/input/useReorderDrag'
import { useCanDrag } from '@/workspace/focusMode'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page } from '@/workspace/types'
import { PageRow } from './PageRow'

interface PageListProps {
  spaceId: string
  pages: readonly Page[]
  /**
   * Null or undefined if the active tab has no page, and then no row is highlighted.
   */
  activePageId: string | null | undefined
}

/** The pages of one space, which can be dragged into another order. */
export function PageList({ spaceId, pages, activePageId }: PageListProps) {
  const { reorderPages } = useSpaces()
  const canDrag = useCanDrag()
  // Only the handle depends on `canDrag`. Rows get their `itemProps` in either case.
  const { containerRef, draggingId, itemProps, handleProps } = useReorderDrag<HTMLUListElement>(
    pages,
    (ids) => reorderPages(spaceId, ids),
  )
  return (
    <ul ref={containerRef}>
      {pages.map((page) => (
        <PageRow
          key={page.id}
          page={page}
          active={page.id === activePageId}
          dragging={page.id === draggingId}
          itemProps={itemProps(page.id)}
          handleProps={canDrag ? handleProps(page.id) : undefined}
        />
      ))}
    </ul>
  )
}
