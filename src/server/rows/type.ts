import type { Links as SampleLinks, SampleRow } from '../../../samples/links.ts'
import type { Field } from './fields.ts'
import type { RowStore, StoredRow } from './store.ts'

export interface NewRow extends Record<string, unknown> {
  created_at: string
  is_sample: boolean
}

/** A row as the interface reads it, apart from what is worked out at every read. */
export interface Row extends NewRow {
  id: string
}

/** What a row names, in columns of its own, so that the row is found by it. */
export interface Links {
  goal?: unknown
  event?: unknown
  calendar_page?: unknown
}

export interface Change {
  rows: RowStore
  /** As it was. */
  before: StoredRow
  after: Row
  now: number
  today: string
}

/** How an edit of some time ago is made on the rows as they are now. */
export type Turn = 'undo' | 'redo'

/** Everything that is particular about one row type. */
export interface RowType {
  /** The page type that keeps these rows. */
  name: string
  /** "/api/tasks/" */
  path: string
  /** Names the list in the body of a bulk replace. */
  list: string
  /** What new pages are filled with. */
  samples: (today: string, links: SampleLinks) => SampleRow[]
  /** What the interface may write, in the order of the replies. */
  fields: Readonly<Record<string, Field>>
  /** The server's own fields of a new row. */
  serverFields?: (row: NewRow, now: string) => Record<string, unknown>
  /** Those of them that a new row may bring along from a file. */
  imported?: Readonly<Record<string, Field>>
  /** The server's own fields that follow a change. `doneAt` is when the row was last done. */
  derive?: (after: Row, before: Row, now: string, doneAt: string | null) => Record<string, unknown>
  /** What replies show, where that is more than the stored body: SQL that gives the row `r` as JSON. */
  reply?: string
  links?: (row: Row) => Links
  /** What else happens when one row was changed. */
  afterUpdate?: (change: Change) => void
  /** What else happens to a row that undo or redo has changed. */
  afterUndo?: (change: Change, turn: Turn) => void
  /** What else happens when one row was deleted. */
  afterDelete?: (row: StoredRow, rows: RowStore) => void
  /** What else happens when a row was written, also by undo or a file, which may have brought it back. */
  afterSave?: (before: StoredRow, after: Row, rows: RowStore) => void
  /** What is left of a row on a copy of its page. */
  copied?: (row: Row) => Partial<Row>
}
