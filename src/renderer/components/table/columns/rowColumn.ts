import type { ReactNode } from 'react'
import type { VocabularyItem } from '@/components/ui/Pill'
import type { FieldSpec } from '@/components/table/types'
import type { Patch } from '@/workspace/records/types'
import type { TableColumn, VisibleColumn } from './columns'

/** The list of values that a page's settings keep: its tags, categories or genres. */
export interface Vocabulary {
  items: readonly VocabularyItem[]
  /** "tags" */
  noun: string
  /** The section of the page's settings that edits it. */
  section: string
}

/** What cells and menus get from the table, beside what the page itself gives them. */
export interface RowTools<Row extends object> {
  /** What one row is called. */
  noun: string
  /** The row's name, or the noun while it has none. */
  nameOf: (row: Row) => string
  locked: boolean
  vocabulary: Vocabulary
  /** Opens the page's settings at the vocabulary. */
  openVocabulary: () => void
  /** Of lists and maps, only those entries change in which `fields` differs from the row as drawn. */
  patch: (id: string, fields: Patch<Row>, label?: string) => void
  openDetails: (row: Row) => void
}

/** One choice from a list of the column's own. */
interface ChoiceSpec<Row extends object> {
  options: readonly VocabularyItem[]
  read: (row: Row) => string | null
  write: (id: string, row: Row) => Partial<Row>
  /** Stands in the list when there is nothing to choose. */
  empty?: string | undefined
  footer?: ReactNode
}

/** Several choices from the page's vocabulary. */
interface ChoicesSpec<Row extends object> {
  read: (row: Row) => readonly string[]
  write: (ids: string[], row: Row) => Partial<Row>
}

/** The same for all rows, or made for the row at hand. */
type PerRow<Spec, Row, Context> = Spec | ((row: Row, context: Context) => Spec)

export type CellEdit<Row extends object, Context> =
  | { text: PerRow<FieldSpec<Row>, Row, Context> }
  | { day: FieldSpec<Row> }
  | { choice: PerRow<ChoiceSpec<Row>, Row, Context> }
  | { choices: ChoicesSpec<Row> }

/** One column of a page type: all that the table needs to know of it. `Own` is what the page gives its cells. */
export interface RowColumn<Row extends object, Own = unknown> extends TableColumn {
  cell: (row: Row, context: Own & RowTools<Row>, column: VisibleColumn) => ReactNode
  /** What a click on a cell opens. Without it the cell only shows its value, or acts by itself. */
  edit?: CellEdit<Row, Own & RowTools<Row>> | undefined
  /** Whether the value says nothing that is worth a place where rows restack on a phone. */
  quiet?: ((row: Row) => boolean) | undefined
}
