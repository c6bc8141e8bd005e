/*
 * Builds the menu entries for one block. The entries keep just the block's id and type; the list
 * to edit arrives as the argument of the function given to `perform`, so a choice works on the
 * list handed over at that moment and not on one from when the menu was built.
 */
import type { MenuItems } from '@/lib/menu'
import { BLOCK_TYPES } from '../../blockTypes'
import type { Block } from '../../model'
import type { BlockActions } from './blockActions'
import { duplicateBlock, moveBlock, removeBlock, turnInto } from './blockEdits'

interface Place {
  isFirst: boolean
  isLast: boolean
}

export function blockMenu(
  { id, type }: Block,
  { isFirst, isLast }: Place,
  { perform }: BlockActions,
): MenuItems {
  // A condition that fails leaves `false` in place of its entry. A sole block is first and last at
  // once, so both move entries become `false`.
  return [
    {
      id: 'turn-into',
      label: 'Turn into',
      items: BLOCK_TYPES.filter((other) => other.id !== type).map((other) => ({
        id: other.id,
        label: other.label,
        onSelect: () => perform((blocks) => turnInto(blocks, id, other.id)),
      })),
    },
    { id: 'duplicate', label: 'Duplicate', onSelect: () => perform((blocks) => duplicateBlock(blocks, id)) },
    !isFirst && {
      id: 'up',
      label: 'Move up',
      separatorBefore: true,
      onSelect: () => perform((blocks) => moveBlock(blocks, id, -1)),
    },
    !isLast && {
      id: 'down',
      label: 'Move down',
      onSelect: () => perform((blocks) => moveBlock(blocks, id, 1)),
    },
    {
      id: 'delete',
      label: 'Delete',
      danger: true,
      separatorBefore: true,
      onSelect: () => perform((blocks) => removeBlock(blocks, id)),
    },
  ]
}
