/*
 * Flattens the pages of all spaces into one list, without the given page and pages of another
 * type. Each target holds its own page's id, so the caller only has to pass the row.
 */
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page } from '@/workspace/types'

export interface MoveTarget<Row> {
  id: string
  label: string
  onSelect: (row: Row) => void
}

/** The other pages of the same type, to which a row can move. */
export function useMoveTargets<Row>(
  { id: pageId, typeId }: Page,
  move: (row: Row, toPageId: string) => void,
): readonly MoveTarget<Row>[] {
  const { spaces } = useSpaces()
  return spaces.flatMap((space) =>
    space.pages
      .filter((page) => page.typeId === typeId && page.id !== pageId)
      .map(({ id, name }) => ({
        id,
        label: `${space.name} / ${name}`,
        onSelect: (row: Row) => move(row, id),
      })),
  )
}
