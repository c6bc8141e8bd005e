import { memo, useId, useState, type FocusEvent } from 'react'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import { isVoidBlock } from '../../model'
import { blockMenu } from './blockMenu'
import { useBlock } from './blockStore'
import { useEditor } from './EditorContext'
import { spaceOf } from './blockLook'
import { Gutter } from './Gutter'
import { SlashMenu } from './SlashMenu'
import { useSlash } from './slash'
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

/** One block with what belongs to it: its handles, which are there while it is in use, and its menus. */
export const BlockRow = memo(function BlockRow(props: BlockRowProps) {
  const { id, isFirst, isLast, lifted, invitation, ...item } = props
  const { store, slash: slashStore, actions, locked } = useEditor()
  const block = useBlock(store, id)
  const slash = useSlash(slashStore, id)
  const listId = useId()
  const [pointed, setPointed] = useState(false)
  const [focused, setFocused] = useState(false)
  const [menu, setMenu] = useState(false)
  const [inserting, setInserting] = useState(false)
  if (!block) return null

  const items = blockMenu(block, { isFirst, isLast }, actions)
  const near = pointed || focused || menu || inserting || lifted || slash !== null
  const left = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (!currentTarget.contains(relatedTarget)) setFocused(false)
  }
  return (
    <ContextActions items={items} disabled={locked} onOpenChange={setMenu}>
      <div
        {...item}
        onPointerEnter={() => setPointed(true)}
        onPointerLeave={() => setPointed(false)}
        onFocus={() => setFocused(true)}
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
          <hr className="my-3 border-border-strong" />
        ) : block.type === 'table' ? (
          <TableBlock block={block} blockItems={items} />
        ) : isVoidBlock(block) ? (
          <p className="text-muted-foreground">{block.type}</p>
        ) : (
          <TextBlock block={block} invitation={invitation} listId={slash ? listId : undefined} />
        )}
        {slash && <SlashMenu slash={slash} listId={listId} />}
      </div>
    </ContextActions>
  )
})
