import { Copy, ListPlus, PanelRight, Pencil, Trash2 } from 'lucide-react'
import type { RowTools } from '@/components/table/columns/rowColumn'
import type { MenuItem, MenuItems } from '@/lib/menu'
import type { RecordRow } from '@/workspace/records/types'
import type { RowsPage } from '../useRowsPage'
import type { RowGestures } from './useRowGestures'

/** What the menus of all page types have in common. Each puts its own entries between these. */
export interface SharedItems {
  open: MenuItem
  /** Only where a name can be edited. */
  rename: MenuItem | false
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

interface SharedActions<Row extends RecordRow> {
  rows: Pick<RowsPage<Row>, 'noun' | 'moveItem'>
  gestures: Pick<RowGestures<Row>, 'openDetails' | 'duplicate' | 'remove'>
  /** False where no name can be edited. */
  onRename?: (() => void) | false | undefined
  lines?: { noun: string } | undefined
  onAddLine?: (() => void) | undefined
}

export function sharedItems<Row extends RecordRow>(
  row: Row,
  { rows, gestures, onRename, lines, onAddLine }: SharedActions<Row>,
): SharedItems {
  const begins = { separatorBefore: onRename === false }
  return {
    open: { id: 'open', label: 'Open details', icon: PanelRight, onSelect: () => gestures.openDetails(row) },
    rename: onRename !== false && {
      id: 'rename',
      label: 'Rename',
      icon: Pencil,
      separatorBefore: true,
      onSelect: onRename,
    },
    addLine: lines && {
      id: 'line',
      label: `Add a ${lines.noun}`,
      icon: ListPlus,
      ...begins,
      onSelect: onAddLine,
    },
    duplicate: {
      id: 'duplicate',
      label: 'Duplicate',
      icon: Copy,
      onSelect: () => gestures.duplicate(row),
      ...(!lines && begins),
    },
    move: rows.moveItem(row),
    remove: {
      id: 'delete',
      label: `Delete ${rows.noun}`,
      icon: Trash2,
      danger: true,
      separatorBefore: true,
      onSelect: () => gestures.remove(row.id),
    },
  }
}
