import type { ReactNode } from 'react'
import type { SortRule } from './types'

export type { SortRule } from './types'

export interface FilterOption {
  id: string
  label: string
  color?: string | undefined
}

/** One filterable field. Its value in the filter record is a list of option ids, or one id or null when `single`. */
export interface FilterGroup {
  /** The field of the filter record that this group edits. */
  key: string
  label: string
  options: readonly FilterOption[]
  single?: boolean | undefined
  /** The rest is for values that are no ids (ranges): test, summary, cleared value and editor of their own. */
  isSet?(value: unknown): boolean
  summarise?(value: unknown): string
  clear?: unknown
  render?(editor: { value: unknown; onChange: (value: unknown) => void }): ReactNode
  kind?: 'range' | undefined
}

export interface SortField {
  id: string
  label: string
}

export interface TableToolbarProps<Filters extends object> {
  /** The width in px that the toolbar has; decides which labels show. */
  width: number
  menuAlign?: 'start' | 'end' | undefined
  /** A smaller add button, for dashboard widgets. */
  compact?: boolean | undefined
  /** What a row is called. */
  noun?: string | undefined
  addLabel?: string | undefined
  query: string
  onQuery: (text: string) => void
  filters: Filters
  /** Receives only the fields that change, or the whole `emptyFilters`. */
  onFilters: (partial: Partial<Filters>) => void
  groups: readonly FilterGroup[]
  emptyFilters: Filters
  filterCount?: number | undefined
  sorts?: readonly SortRule[] | null | undefined
  onSorts: (rules: SortRule[]) => void
  sortFields: readonly SortField[]
  describeSorts: (rules: readonly SortRule[]) => string
  /** Label and colour of a chosen value that is not among the options. */
  resolve?: ((id: string) => FilterOption) | undefined
  onAdd: () => void
  locked?: boolean | undefined
  /** Controls of the view, first in the right-hand cluster. */
  viewActions?: ReactNode
  fullWidth?: boolean | undefined
  onToggleFullWidth?: (() => void) | undefined
  onOpenTableTab?: (() => void) | undefined
  onOpenSettings?: (() => void) | undefined
}

export function TableToolbar<Filters extends object>(_props: TableToolbarProps<Filters>): ReactNode {
  return null
}

/** The square button of page headers and toolbars. */
export function IconButton(_props: {
  label: string
  /** The tooltip; the label when absent. */
  title?: string | undefined
  active?: boolean | undefined
  disabled?: boolean | undefined
  onClick: () => void
  children: ReactNode
}): ReactNode {
  return null
}
