import { memo, useId, useState, type FocusEvent } from 'react'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import { blockMenu } from './blockMenu'
import { useBlock } from './blockStore'
import { useEditor } from './EditorContext'
import { GoalDiagramBlock } from './diagram/GoalDiagramBlock'
import { spaceOf } from './blockLook'
import { LinkBlock } from './link/LinkBlock'
import { Gutter } from './Gutter'
import { SlashMenu } from './SlashMenu'
import { useHeld } from './held'
import { TableBlock } from './table/TableBlock'
import type { Invitation } from './text/placeholder'
import { TextBlock } from './text/TextBlock'

interface BlockRowProps {
  id: string
  isFirst: boolean
  isLast: boolean
  lifted: boolean
  invitation: Invitation
}

/** One block with its menus. Its handles show while it is pointed at, focused or dragged, or has a menu open. */
export const BlockRow = memo(function BlockRow(props: BlockRowProps) {
  const { id, isFirst, isLast, lifted, invitation, ...item } = props
  const { store, actions, locked, ...held } = useEditor()
  const block = useBlock(store, id)
  const slash = useHeld(held.slash, id)
  const focused = useHeld(held.focus, id)
  const listId = useId()
  const [pointed, setPointed] = useState(false)
  const [menu, setMenu] = useState(false)
  const [inserting, setInserting] = useState(false)
  if (!block) return null

  const items = blockMenu(block, { isFirst, isLast }, actions)
  const near = pointed || menu || inserting || lifted || focused !== null || slash !== null
  const left = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (!currentTarget.contains(relatedTarget)) held.focus.set(null)
  }
  return (
    <ContextActions items={items} disabled={locked} onOpenChange={setMenu}>
      <div
        {...item}
        onPointerEnter={() => setPointed(true)}
        onPointerLeave={() => setPointed(false)}
        // A focused field that unmounts fires no blur event. In that case the next focused block replaces the value.
        onFocus={() => held.focus.set(focused ?? { id })}
        onBlur={left}
        className={cx(
          'relative rounded-menu',
          spaceOf(block),
          menu && 'bg-fill-2',
          lifted && 'lifted',
          block.type === 'numbered' ? '[counter-increment:item]' : '[counter-set:item_0]',
        )}
      >
        {near && !locked && <Gutter block={block} onOpenChange={setInserting} />}
        {block.type === 'divider' ? (
          <div className="py-3">
            <hr className="border-border-strong" />
          </div>
        ) : block.type === 'table' ? (
          <TableBlock block={block} blockItems={items} />
        ) : block.type === 'link' ? (
          <LinkBlock block={block} />
        ) : block.type === 'diagram' ? (
          <GoalDiagramBlock block={block} />
        ) : (
          <TextBlock block={block} invitation={invitation} listId={slash ? listId : undefined} />
        )}
        {slash && <SlashMenu slash={slash} listId={listId} />}
      </div>
    </ContextActions>
  )
})
