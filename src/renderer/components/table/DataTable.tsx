import type { ComponentProps, MouseEvent, ReactNode } from 'react'
import type { ColumnOverrides, TableColumn, VisibleColumn } from './columns'
import type { SortRule } from './types'

export interface TableBody {
  columns: VisibleColumn[]
  /** What every `Row` lays itself out by. It stays the same while columns are resized. */
  template: string
  draggingRowId: string | null
}

export interface DataTableProps {
  /** Every column in declared order, those of custom properties included. */
  columns: readonly TableColumn[]
  settings: Partial<ColumnOverrides>
  onSettings: (patch: Partial<ColumnOverrides>) => void
  /** Built-in columns that may be hidden; those of custom properties always may. */
  hideableColumns?: readonly (string | { id: string })[] | undefined
  /** Column id to sort field id; a header without an entry offers no sorting. */
  sortByColumn?: Readonly<Record<string, string>> | undefined
  onSort?: ((rules: SortRule[]) => void) | undefined
  locked?: boolean | undefined
  /** The table is the whole page: no card, and the page itself scrolls. */
  bare?: boolean | undefined
  toolbar?: ((width: number) => ReactNode) | undefined
  /** The rows, as a `TableRows`. */
  renderBody: (body: TableBody) => ReactNode
  addLabel?: string | undefined
  onAdd?: (() => void) | undefined
  /** Without it rows cannot be dragged. `after` is true when the row went down. */
  onReorder?: ((draggedId: string, targetId: string, after: boolean) => void) | undefined
  /** A sort is in force, which dragging a row clears. */
  sortActive?: boolean | undefined
  rowNoun?: string | undefined
  isEmpty?: boolean | undefined
  empty?: ReactNode
  /** Where the tab keeps the table's scroll position; without it none is remembered. */
  scrollKey?: string | undefined
  /** Scrolls this row into view, once for every new object. A row far away is not in the page to be found there. */
  reveal?: { id: string } | null | undefined
}

export function DataTable(_props: DataTableProps): ReactNode {
  return null
}

export interface TableRowsProps<Row extends { id: string }> {
  rows: readonly Row[]
  /** The height in px of the lines under a row that belong to it, such as its subtasks. */
  heightBelow?: ((row: Row) => number) | undefined
  /** A `Row` with `data-row-id`, then the lines under it. Make it a `memo` component: it is asked for on every scroll. */
  children: (row: Row, index: number) => ReactNode
}

/** The rows inside `renderBody`: draws only those that show, at places worked out from their heights. */
export function TableRows<Row extends { id: string }>(_props: TableRowsProps<Row>): ReactNode {
  return null
}

/** One row of the table; carries `data-row-id`. */
export function Row(
  _props: ComponentProps<'div'> & {
    template: string
    /** Every second row. */
    odd?: boolean | undefined
    selected?: boolean | undefined
    /** Its menu is open. */
    active?: boolean | undefined
  },
): ReactNode {
  return null
}

export function Cell(_props: {
  col: TableColumn
  first?: boolean | undefined
  /** Lets an editor's popover overflow the cell. */
  editing?: boolean | undefined
  clickable?: boolean | undefined
  onClick?: ((event: MouseEvent<HTMLDivElement>) => void) | undefined
  title?: string | undefined
  className?: string | undefined
  children?: ReactNode
}): ReactNode {
  return null
}

/** The mark of an empty cell. */
export function Empty(): ReactNode {
  return null
}

/** Holds the expand arrow before a name, or its place. */
export function DisclosureSlot(_props: { children?: ReactNode }): ReactNode {
  return null
}
