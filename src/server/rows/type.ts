import type { Links as SampleLinks, SampleRow } from '../../../samples/links.ts'
import type { Field } from './fields.ts'
import type { RowStore, StoredRow } from './store.ts'

export interface NewRow extends Record<string, unknown> {
  created_at: string
  is_sample: boolean
}

/** A row in the form that the client expects, without the fields that are computed for each response. */
export interface Row extends NewRow {
  id: string
}

/** The ids that a row links to. They are also stored in columns, so that the row can be found by them. */
export interface Links {
  goal?: unknown
  event?: unknown
  calendar_page?: unknown
}

export interface Change {
  rows: RowStore
  before: StoredRow
  after: Row
  now: number
  today: string
}

/** Whether a change comes from undo or redo. */
export type Turn = 'undo' | 'redo'

/** Describes everything in which a row type differs from the others. */
export interface RowType {
  /** The id of the page type that has these rows. */
  name: string
  /** For example "/api/tasks/". */
  path: string
  /** The name of the list in the body of a bulk replace. */
  list: string
  /** Returns the example rows for new pages. */
  samples: (today: string, links: SampleLinks) => SampleRow[]
  /** The fields that the client can write, in the order in which responses have them. */
  fields: Readonly<Record<string, Field>>
  /** Returns the fields of a new row that only the server writes. */
  serverFields?: (row: NewRow, now: string) => Record<string, unknown>
  /** The server fields that a new row can get from an imported file. */
  imported?: Readonly<Record<string, Field>>
  /** Returns the server fields that an update changes. `doneAt` is the time at which the row was last done. */
  derive?: (after: Row, before: Row, now: string, doneAt: string | null) => Record<string, unknown>
  /** SQL for the JSON of the row `r` in responses, if that is more than the stored body. */
  jsonSql?: string
  links?: (row: Row) => Links
  /** Runs after the client has changed a single row. */
  afterUpdate?: (change: Change) => void
  /** Runs after undo or redo has changed a row. */
  afterUndo?: (change: Change, turn: Turn) => void
  /** Runs after a row was deleted. */
  afterDelete?: (row: StoredRow, rows: RowStore) => void
  /** Runs after an existing row was saved, also by undo or an import, which may have restored it. */
  afterSave?: (before: StoredRow, after: Row, rows: RowStore) => void
  /** Returns the fields that are different in a copy of the page. */
  copied?: (row: Row) => Partial<Row>
}
