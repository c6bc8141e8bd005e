import type { ReactNode } from 'react'
import type { VocabularyItem } from '@/components/ui/Pill'
import type { FieldSpec } from '@/components/table/types'
import type { Patch } from '@/workspace/records/types'
import type { TableColumn, VisibleColumn } from './columns'

/** The values that can be chosen on a page and are stored in its settings: its tags, categories or genres. */
export interface Vocabulary {
  items: readonly VocabularyItem[]
  /** The plural, such as "tags". */
  noun: string
  /** The section of the page's settings in which the values are edited. */
  section: string
}

/** What cells and menus get from the table, in addition to the context of their page. */
export interface RowTools<Row extends object> {
  /** What a row is called, such as "task". */
  noun: string
  /** Returns the name of a row, or the noun if it has none. */
  nameOf: (row: Row) => string
  locked: boolean
  vocabulary: Vocabulary
  /** Opens the page's settings in the section of the vocabulary. */
  openVocabulary: () => void
  /** Of lists and maps, only entries that differ from the rendered row are changed. */
  patch: (id: string, fields: Patch<Row>, label?: string) => void
  openDetails: (row: Row) => void
}

/** One of the options that the column has itself. */
interface ChoiceSpec<Row extends object> {
  options: readonly VocabularyItem[]
  read: (row: Row) => string | null
  write: (id: string, row: Row) => Partial<Row>
  /** Shown when there are no options. */
  empty?: string | undefined
  footer?: ReactNode
}

/** Several values of the page's vocabulary. */
interface ChoicesSpec<Row extends object> {
  read: (row: Row) => readonly string[]
  write: (ids: string[], row: Row) => Partial<Row>
}

/** Either the same for all rows, or a function that returns it for a row. */
type PerRow<Spec, Row, Context> = Spec | ((row: Row, context: Context) => Spec)

export type CellEdit<Row extends object, Context> =
  | { text: PerRow<FieldSpec<Row>, Row, Context> }
  | { day: FieldSpec<Row> }
  | { choice: PerRow<ChoiceSpec<Row>, Row, Context> }
  | { choices: ChoicesSpec<Row> }

/** One column of a page type. `Own` is the context that the page passes to its cells. */
export interface RowColumn<Row extends object, Own = unknown> extends TableColumn {
  cell: (row: Row, context: Own & RowTools<Row>, column: VisibleColumn) => ReactNode
  /** The editor that a click on a cell opens. Without it, the cell is read-only or has controls of its own. */
  edit?: CellEdit<Row, Own & RowTools<Row>> | undefined
  /** Whether the value is not worth the space that it would take on a phone. */
  hideOnPhone?: ((row: Row) => boolean) | undefined
}
