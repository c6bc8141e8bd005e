/*
 * Lays out the spaces in two lists, the starred ones above the others, with a button below that
 * creates a space. Each list runs its own drag over its own spaces, so starring, not dragging, is
 * what moves a card between them. The new space is made known to the second list alone, whose
 * matching card then asks for a name.
 */
import { LoaderCircle, Plus } from 'lucide-react'
import { useReorderDrag } from '@/lib/input/useReorderDrag'
import { useCanCreate, useCanDrag } from '@/workspace/focusMode'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Space } from '@/workspace/types'
import type { Expansion } from './expansion'
import { SpaceCard } from './SpaceCard'
import type { NewSpace } from './useNewSpace'

interface SpacesViewProps {
  expansion: Expansion
  newSpace: NewSpace
}

/** Every space with its controls, the starred ones first. */
export function SpacesView({ expansion, newSpace }: SpacesViewProps) {
  const { spaces } = useSpaces()
  const canCreate = useCanCreate()
  return (
    <div className="flex flex-col">
      <SpaceGroupList spaces={spaces.filter((space) => space.favorite)} expansion={expansion} />
      <SpaceGroupList
        spaces={spaces.filter((space) => !space.favorite)}
        newSpace={newSpace}
        expansion={expansion}
      />
      {canCreate && (
        <button
          type="button"
          // A double click should create only one space.
          onClick={({ detail }) => detail < 2 && void newSpace.add()}
          className="flex h-8.5 shrink-0 items-center justify-center gap-2 rounded-box border border-dashed border-border-strong text-small text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground"
        >
          {newSpace.busy ? <LoaderCircle className="size-4 animate-spin" /> : <Plus className="size-4" />}
          New space
        </button>
      )}
    </div>
  )
}

interface SpaceGroupListProps {
  spaces: readonly Space[]
  /**
   * Left out for the starred list. The comparison with `newSpace?.id` is then against undefined,
   * so no card there starts naming.
   */
  newSpace?: NewSpace | undefined
  expansion: Expansion
}

/** Space cards that can be dragged into another order. */
function SpaceGroupList({ spaces, newSpace, expansion }: SpaceGroupListProps) {
  const { reorderSpaces } = useSpaces()
  // Decides only whether the cards get a handle. The drag hook below is called either way, since
  // hooks must run in the same order on each render.
  const canDrag = useCanDrag()
  const { containerRef, draggingId, itemProps, handleProps } = useReorderDrag(spaces, reorderSpaces)
  // Has to stay below the hooks. A list can become empty between renders, for example when the
  // last starred space is unstarred, and an earlier return would then change the number of hook
  // calls.
  if (spaces.length === 0) return null
  return (
    <div ref={containerRef}>
      {spaces.map((space) => (
        <SpaceCard
          key={space.id}
          space={space}
          expansion={expansion}
          defaultOpen
          onNaming={space.id === newSpace?.id ? newSpace.onNaming : undefined}
          dragging={space.id === draggingId}
          itemProps={itemProps(space.id)}
          handleProps={canDrag ? handleProps(space.id) : undefined}
        />
      ))}
    </div>
  )
}
