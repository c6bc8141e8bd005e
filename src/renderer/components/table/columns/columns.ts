import type { ReactNode } from 'react'

export interface TableColumn {
  /**
   * Built-in columns have plain ids ("name"). The id of a custom property's column is "prop:" and the property's id.
   */
  id: string
  label: string
  /** The grid track until the user resizes the column: "8rem" or "minmax(14rem, 2fr)". */
  width: string
  /** The minimum width, in rem. */
  min: number
  /** The widths between which the user can resize the column, in rem. By default any width from `min` on. */
  limits?: readonly [min: number, max: number] | undefined
  align?: 'center' | 'tabular' | undefined
  /** The leading column: always shown, always first, never moved, renamed, resized or hidden. */
  fixed?: boolean | undefined
  /** The column can be resized, but not moved, renamed or hidden. */
  resizeOnly?: boolean | undefined
  /** Shown in the header instead of the label, which stays the accessible name. */
  head?: ReactNode
  /** Highlights the whole column, such as today's among days. */
  highlighted?: boolean | undefined
  propId?: string | undefined
  type?: string | undefined
  /** The field that the header's menu sorts by. */
  sort?: string | undefined
  /** False for a column that cannot be hidden. The leading column and the name column never can. */
  hideable?: false | undefined
  /** Indents the header like the names below it, which leave room for an arrow. */
  indent?: boolean | undefined
  /**
   * The position in the line below the name on phones: lower numbers come first, then the columns without a number, in
   * table order. False hides the column there.
   */
  phone?: number | false | undefined
}

/** A column with the user's changes: `label` is the user's own label if there is one. */
export type VisibleColumn<Column extends TableColumn = TableColumn> = Column & {
  defaultLabel: string
  /** Whether the user has resized the column, or is resizing it now. */
  sized: boolean
}

/**
 * The user's changes to the columns. Nothing else is stored, so that a column of a later version appears for everybody.
 */
export interface ColumnOverrides {
  /** The ids of all columns from left to right, including hidden ones. Empty for the declared order. */
  columnOrder: string[]
  columnWidths: Record<string, number>
  columnLabels: Record<string, string>
  /** False hides a column. */
  columns: Record<string, boolean>
}

/** The column with the names of the rows, which stays in view while the others scroll sideways. */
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

/** The minimum width of a column that has not been resized, in px. The user may be able to make it narrower. */
function initialMinWidth(column: TableColumn): number {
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
  const minWidth = visible.reduce((sum, column) => sum + (widths[column.id] ?? initialMinWidth(column)), 0)
  return { visible, template: tracks.join(' '), minWidth: `${minWidth}px` }
}
