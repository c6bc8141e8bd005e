import { ArrowRightLeft, Copy, ListPlus, PanelRight, Pencil, Trash2 } from 'lucide-react'
import type { RowTools } from '@/components/table/columns/rowColumn'
import type { RowLine, RowLines } from '@/components/table/rows/rowLines'
import type { MenuItem, MenuItems } from '@/lib/menu'
import type { MoveTarget } from './useMoveTargets'

/** What the menus of all page types have in common. Each puts its own entries between these. */
export interface SharedItems {
  open: MenuItem
  rename: MenuItem
  /** Only where rows have lines under them. */
  addLine: MenuItem | undefined
  duplicate: MenuItem
  /** Only where there is another page to move to. */
  move: MenuItem | undefined
  remove: MenuItem
}

export type RowMenu<Row extends object, Own = unknown> = (
  row: Row,
  context: Own & RowTools<Row>,
  items: SharedItems,
) => MenuItems

interface SharedActions<Row extends object, Line extends RowLine> {
  noun: string
  lines: RowLines<Row, Line> | undefined
  moveTargets: readonly MoveTarget<Row>[]
  openDetails: () => void
  onRename: () => void
  onAddLine: () => void
  onDuplicate: () => void
  onDelete: () => void
}

export function sharedItems<Row extends object, Line extends RowLine>(
  row: Row,
  actions: SharedActions<Row, Line>,
): SharedItems {
  const { noun, lines, moveTargets } = actions
  return {
    open: { id: 'open', label: 'Open details', icon: PanelRight, onSelect: actions.openDetails },
    rename: {
      id: 'rename',
      label: 'Rename',
      icon: Pencil,
      separatorBefore: true,
      onSelect: actions.onRename,
    },
    addLine: lines && {
      id: 'line',
      label: `Add a ${lines.noun}`,
      icon: ListPlus,
      onSelect: actions.onAddLine,
    },
    duplicate: { id: 'duplicate', label: 'Duplicate', icon: Copy, onSelect: actions.onDuplicate },
    move:
      moveTargets.length > 0
        ? {
            id: 'move',
            label: 'Move to',
            icon: ArrowRightLeft,
            items: moveTargets.map((target) => ({ ...target, onSelect: () => target.onSelect(row) })),
          }
        : undefined,
    remove: {
      id: 'delete',
      label: `Delete ${noun}`,
      icon: Trash2,
      danger: true,
      separatorBefore: true,
      onSelect: actions.onDelete,
    },
  }
}
