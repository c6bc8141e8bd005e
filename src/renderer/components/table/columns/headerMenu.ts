/*
 * Builds the entries of a column header's menu from the column and from what the page permits.
 * Three conditions decide: whether sorting is possible, whether the column may be changed, and
 * whether it has a width to reset. The entries call the given actions and change nothing
 * themselves.
 */
import { ArrowDown, ArrowLeft, ArrowRight, ArrowUp, EyeOff, Pencil, RotateCcw } from 'lucide-react'
import type { MenuItems } from '@/lib/menu'
import { isHideable, type VisibleColumn } from './columns'
import type { SortRule } from '@/components/table/types'

interface HeaderActions {
  /** Whether the page may be configured. If not, the menu can only sort. */
  canConfigure: boolean
  onSort: ((rules: SortRule[]) => void) | undefined
  onRename: () => void
  /**
   * -1 moves the column to the left, 1 to the right.
   */
  onMove: (delta: 1 | -1) => void
  onResetWidth: () => void
  onHide: () => void
}

export function headerItems(column: VisibleColumn, actions: HeaderActions): MenuItems {
  const { canConfigure, onSort } = actions
  const { sort: field } = column
  // Sorting needs a field to sort by as well as a handler. It does not depend on `canConfigure`.
  const sorts = field !== undefined && onSort !== undefined
  // Does not depend on `isEditable`, so a column that can be resized but not moved still gets
  // "Reset width".
  const sized = canConfigure && column.sized
  const isEditable = canConfigure && !column.fixed && !column.resizeOnly
  // A condition that fails leaves `false` in its place, so the length of the list is not the
  // number of entries.
  return [
    sorts && {
      id: 'asc',
      label: 'Sort ascending',
      icon: ArrowUp,
      // Passes a list with one rule, for this column's field alone.
      onSelect: () => onSort([{ field, dir: 'asc' }]),
    },
    sorts && {
      id: 'desc',
      label: 'Sort descending',
      icon: ArrowDown,
      onSelect: () => onSort([{ field, dir: 'desc' }]),
    },
    isEditable && {
      id: 'rename',
      label: 'Rename',
      icon: Pencil,
      onSelect: actions.onRename,
      separatorBefore: sorts,
    },
    isEditable && { id: 'left', label: 'Move left', icon: ArrowLeft, onSelect: () => actions.onMove(-1) },
    isEditable && { id: 'right', label: 'Move right', icon: ArrowRight, onSelect: () => actions.onMove(1) },
    sized && { id: 'width', label: 'Reset width', icon: RotateCcw, onSelect: actions.onResetWidth },
    isEditable &&
      isHideable(column) && {
        id: 'hide',
        label: 'Hide column',
        icon: EyeOff,
        onSelect: actions.onHide,
        separatorBefore: true,
      },
  ]
}
