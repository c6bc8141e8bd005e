/*
 * Renders one block by its type and tracks whether its margin controls should show. The block
 * comes from the store, while the slash menu and focus come from states that re-render a row only
 * when it gains, loses or changes the value. Pointer and menu state stay local to the row. The
 * same menu items serve the context menu and the table block.
 */
import { memo, useId, useState, type FocusEvent } from 'react'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import { blockMenu } from './blockMenu'
import { useBlock } from './blockStore'
import { useEditor } from './EditorContext'
import { GoalDiagramBlock } from './diagram/GoalDiagramBlock'
import { paddingOf } from './blockStyles'
import { LinkBlock } from './link/LinkBlock'
import { Gutter } from './Gutter'
import { SlashMenu } from './SlashMenu'
import { useActiveBlock } from './activeBlock'
import { TableBlock } from './table/TableBlock'
import type { PlaceholderKind } from './text/placeholder'
import { TextBlock } from './text/TextBlock'

interface BlockRowProps {
  id: string
  isFirst: boolean
  isLast: boolean
  lifted: boolean
  /**
   * Used only when the row ends up as a text block; the other types ignore it.
   */
  placeholderKind: PlaceholderKind
}

/** One block with its menus. Its handles show while it is pointed at, focused or dragged, or has a menu open. */
export const BlockRow = memo(function BlockRow(props: BlockRowProps) {
  const { id, isFirst, isLast, lifted, placeholderKind, ...item } = props
  // The rest object keeps `slash` and `focus` of the editor apart from the local values of the
  // same names, which hold only what belongs to this block.
  const { store, actions, locked, ...editor } = useEditor()
  const block = useBlock(store, id)
  const slash = useActiveBlock(editor.slash, id)
  // Null unless this block has the focus. When the focus moves within the row, `onFocus` sets this
  // same object again, and `set` then returns without notifying anyone.
  const focused = useActiveBlock(editor.focus, id)
  const listId = useId()
  const [hovered, setHovered] = useState(false)
  const [menu, setMenu] = useState(false)
  // Reported by the gutter. Without it, the gutter could unmount together with its open insert
  // menu as soon as the pointer leaves the row.
  const [inserting, setInserting] = useState(false)
  // The store may no longer have a block for this id. The check has to come after the hooks, which
  // must run in the same order at every render.
  if (!block) return null

  const items = blockMenu(block, { isFirst, isLast }, actions)
  const showsHandles = hovered || menu || inserting || lifted || focused !== null || slash !== null
  const left = ({ currentTarget, relatedTarget }: FocusEvent) => {
    // React lets blur bubble, so this also runs when the focus moves between two fields of the
    // row, and then nothing is cleared. If the focus goes nowhere, `relatedTarget` is null,
    // `contains` returns false and the state is cleared.
    if (!currentTarget.contains(relatedTarget)) editor.focus.set(null)
  }
  // Numbered rows raise the CSS counter and other rows set it back to 0: two numbered blocks, a
  // text and another numbered block give 1, 2, 0, 1.
  return (
    <ContextActions items={items} disabled={locked} onOpenChange={setMenu}>
      <div
        {...item}
        onPointerEnter={() => setHovered(true)}
        onPointerLeave={() => setHovered(false)}
        // A focused field that unmounts fires no blur event. In that case the next focused block replaces the value.
        onFocus={() => editor.focus.set(focused ?? { id })}
        onBlur={left}
        className={cx(
          'relative rounded-menu',
          paddingOf(block),
          menu && 'bg-fill-2',
          lifted && 'lifted',
          block.type === 'numbered' ? '[counter-increment:item]' : '[counter-set:item_0]',
        )}
      >
        {showsHandles && !locked && <Gutter block={block} onOpenChange={setInserting} />}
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
          <TextBlock block={block} placeholderKind={placeholderKind} listId={slash ? listId : undefined} />
        )}
        {slash && <SlashMenu slash={slash} listId={listId} />}
      </div>
    </ContextActions>
  )
})
