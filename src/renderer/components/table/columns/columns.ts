import type { ReactNode } from 'react'

/** One column of a page type's table. */
export interface TableColumn {
  /** Built-in columns have plain ids ("name"); the column of a custom property is "prop:" and the property's id. */
  id: string
  label: string
  /** The grid track while the user has not sized the column: "8rem" or "minmax(14rem, 2fr)". */
  width: string
  /** The narrowest width, in rem. */
  min: number
  /** Between which widths the user can resize it, in rem; by default from the narrowest on. */
  limits?: readonly [min: number, max: number] | undefined
  align?: 'center' | 'tabular' | undefined
  /** The leading column: always shown, always first, never moved, renamed, resized or hidden. */
  fixed?: boolean | undefined
  /** Belongs where it stands, and can only be resized. */
  settled?: boolean | undefined
  /** In the header in place of the label, which still names the column. */
  head?: ReactNode
  /** Stands out from the others from the header down, as today does among days. */
  lit?: boolean | undefined
  propId?: string | undefined
  type?: string | undefined
  /** The sort field that the header offers. */
  sort?: string | undefined
  /** False for a column that always shows; the fixed one and the name do anyway. */
  hideable?: false | undefined
  /** The names under it leave room for the expand arrow, so its header does too. */
  indent?: boolean | undefined
  /**
   * Place on the line under the name where rows restack on a phone: lower numbers first, unnumbered columns
   * after them in table order. False leaves the column out there.
   */
  phone?: number | false | undefined
}

/** A column as the table shows it: `label` is the user's name for it when there is one. */
export type VisibleColumn<Column extends TableColumn = TableColumn> = Column & {
  defaultLabel: string
  /** A width in pixels is stored or being drawn. */
  sized: boolean
}

/** The user's changes to the columns, sparse, so that a column added later appears for everybody. */
export interface ColumnOverrides {
  /** Every column from left to right, hidden ones included; empty means the declared order. */
  columnOrder: string[]
  columnWidths: Record<string, number>
  columnLabels: Record<string, string>
  /** False hides a column. */
  columns: Record<string, boolean>
}

/** The column of the rows' names stays in view while the others scroll sideways. */
export const isNameColumn = ({ id }: TableColumn) => id === 'name' || id === 'title'

export function orderColumns<Column extends TableColumn>(
  order: readonly string[] | undefined,
  columns: readonly Column[],
): Column[] {
  if (!order?.length) return [...columns]
  const byId = new Map(columns.map((column) => [column.id, column]))
  const named = [...new Set(order)].flatMap((id) => byId.get(id) ?? [])
  const ordered = [...named, ...columns.filter((column) => !named.includes(column))]
  return [...ordered.filter((column) => column.fixed), ...ordered.filter((column) => !column.fixed)]
}

export const isHideable = (column: TableColumn) =>
  !column.fixed && !isNameColumn(column) && column.hideable !== false

export function minColumnPx(column: TableColumn): number {
  return Math.round(column.min * 16)
}

/** What a column takes at least: its track may begin wider than the user can draw it. */
function leastWidth(column: TableColumn): number {
  const [, size, unit] = /([\d.]+)(rem|px)/.exec(column.width) ?? []
  return Math.max(minColumnPx(column), Math.round(Number(size ?? 0) * (unit === 'rem' ? 16 : 1)))
}

export function visibleColumns<Column extends TableColumn>(
  settings: Partial<ColumnOverrides>,
  columns: readonly Column[],
  draftWidths?: Readonly<Record<string, number>> | null,
): { visible: VisibleColumn<Column>[]; template: string; minWidth: string } {
  const widths: Record<string, number | undefined> = { ...settings.columnWidths, ...draftWidths }
  const visible = orderColumns(settings.columnOrder, columns)
    .filter((column) => column.fixed || settings.columns?.[column.id] !== false)
    .map((column) => ({
      ...column,
      label: settings.columnLabels?.[column.id] ?? column.label,
      defaultLabel: column.label,
      sized: widths[column.id] !== undefined,
    }))
  const tracks = visible.map(({ id, width }) => (widths[id] === undefined ? width : `${widths[id]}px`))
  const minWidth = visible.reduce((sum, column) => sum + (widths[column.id] ?? leastWidth(column)), 0)
  return { visible, template: tracks.join(' '), minWidth: `${minWidth}px` }
}
