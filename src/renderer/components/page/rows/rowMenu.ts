import { Copy, ListPlus, PanelRight, Pencil, Trash2 } from 'lucide-react'
import type { RowTools } from '@/components/table/columns/rowColumn'
import type { MenuItem, MenuItems } from '@/lib/menu'
import type { RecordRow } from '@/workspace/records/types'
import type { RowsPage } from '../useRowsPage'
import type { RowGestures } from './useRowGestures'

/** The menu entries for rows of all page types. Each page type adds its own between them. */
export interface SharedItems {
  open: MenuItem
  /** False where titles cannot be edited. */
  rename: MenuItem | false
  /** Only for rows with lines, such as the subtasks of a task. */
  addLine: MenuItem | undefined
  duplicate: MenuItem
  /** Undefined if there is no other page to move to. */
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
  /** False where titles cannot be edited. */
  onRename?: (() => void) | false | undefined
  lines?: { noun: string } | undefined
  onAddLine?: (() => void) | undefined
}

export function sharedItems<Row extends RecordRow>(
  row: Row,
  { rows, gestures, onRename, lines, onAddLine }: SharedActions<Row>,
): SharedItems {
  const groupStart = { separatorBefore: onRename === false }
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
      ...groupStart,
      onSelect: onAddLine,
    },
    duplicate: {
      id: 'duplicate',
      label: 'Duplicate',
      icon: Copy,
      onSelect: () => gestures.duplicate(row),
      ...(!lines && groupStart),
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
