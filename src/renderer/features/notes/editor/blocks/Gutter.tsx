/*
 * Renders the insert menu and the drag grip of one block. The menu entries become nested menu
 * items whose selection runs a command through the shared actions, and the grip gets its drag
 * handlers from a context of its own. Both report to others: the open state goes to the row, which
 * keeps the gutter mounted, and the drag goes to the editor.
 */
import { Plus } from 'lucide-react'
import { use } from 'react'
import { GripDots } from '@/components/ui/icons/dots'
import { IconButton } from '@/components/ui/IconButton'
import { ActionsMenu } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import type { MenuItem } from '@/lib/menu'
import type { Block } from '../../model'
import { runCommand } from './blockEdits'
import { handleStyles } from './blockStyles'
import { useBlockIds } from './blockStore'
import { BLOCK_MENU, blockCommand, type BlockCommand, type MenuEntry } from './commands'
import { GripContext, useEditor } from './EditorContext'

const insertMenu = (entries: readonly MenuEntry[], run: (command: BlockCommand) => void): MenuItem[] =>
  entries.map((entry) => {
    // An entry that is not a string is a group. It keeps its own fields, and its entries are
    // converted by the same function, so groups can be nested.
    if (typeof entry !== 'string') return { ...entry, items: insertMenu(entry.entries, run) }
    const command = blockCommand(entry)
    return { id: command.id, label: command.label, onSelect: () => run(command) }
  })

/** The controls in the margin beside a block: the button that adds a block below, and the grip for dragging. */
export function Gutter({ block, onOpenChange }: { block: Block; onOpenChange: (open: boolean) => void }) {
  const { store, actions } = useEditor()
  const handleProps = use(GripContext)
  // Counts from 1 for the label, so the block at index 2 is "Move block 3". Reading the ids
  // through the hook keeps the number right after a reorder.
  const number = useBlockIds(store).indexOf(block.id) + 1
  // `typed` is left out, so a block with text stays and the new one goes below it, while a blank
  // text is replaced and keeps its id.
  const items = insertMenu(BLOCK_MENU, (command) =>
    actions.perform((blocks) => runCommand(blocks, block.id, command)),
  )
  // The offset is relative to the row, which is positioned for this. On the grip, `onMouseDown`
  // must stay behind the spread, or a handler of the same name from there would replace it.
  return (
    <div className={cx('absolute top-0 -left-14 max-md:hidden', handleStyles(block))}>
      <div className="flex items-center">
        <ActionsMenu items={items} align="start" onOpenChange={onOpenChange}>
          <IconButton size="sm" label="Insert a block below" className="size-6">
            <Plus className="size-4" />
          </IconButton>
        </ActionsMenu>
        <IconButton
          size="sm"
          label={`Move block ${number}`}
          title="Drag to move. Right-click the block for more."
          {...handleProps?.(block.id)}
          // Keeps the focus, and with it the caret, in the text.
          onMouseDown={(event) => event.preventDefault()}
          className="size-6 cursor-grab"
        >
          <GripDots className="size-4" />
        </IconButton>
      </div>
    </div>
  )
}
