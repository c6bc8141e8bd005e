import type { RowChange } from './changes/rowChange'
import type { WrittenFields } from './fieldKinds'
import type { RowCollection } from './rowCollection'
import type { Origin } from './sending/conflictPolicy'
import type { RecordProvider, RecordRow } from './types'
import type { Wire } from './wire/wireForm'

export type PageOf<Row extends RecordRow> = (pageId: string) => RowCollection<Row>

/** Data that is stored on this device under a row's id, such as a picture. */
interface Attachments<Row> {
  /**
   * Copies the data from another id, even if it has been removed there. Returns the row, corrected if there was nothing
   * to copy.
   */
  copy: (fromId: string, row: Row) => Row
  /** Like `copy`, for an old id that is no longer used. */
  move: (fromId: string, row: Row) => Row
  remove: (id: string) => void
}

/** The page whose rows have changed. */
export interface ChangedPage<Row extends RecordRow> {
  pageId: string
  /** Returns the rows of any page of the same type. */
  pageOf: PageOf<Row>
}

/** What is special about the rows of one type when they change. */
export interface RowRules<Row extends RecordRow> {
  /** Maps earlier names of fields to the present ones: a stored change may still use them. */
  oldNames?: Readonly<Record<string, keyof Row>> | undefined
  /** Predicts the fields that the server sets by itself, such as `completedAt`, until its values have been read. */
  stamp?: ((row: Row, patch: Partial<Row>, now: string) => Partial<Row>) | undefined
  /** Adjusts a merged patch where a field depends on others, or where both sides have added to the same total. */
  afterMerge?:
    ((patch: Partial<Row>, row: Row, before: Partial<Row>, after: Partial<Row>) => Partial<Row>) | undefined
  /**
   * Runs once the server has confirmed a change, even one from an earlier window. If the window closes before the
   * returned promise has settled, it runs again at the next start.
   */
  onConfirmed?:
    | ((change: RowChange<Row>, page: ChangedPage<Row>, origin: Origin) => Promise<unknown> | undefined)
    | undefined
  /**
   * Whether the server has changed or created other rows of the page because of this edit. `stored` is the edited row.
   */
  affectsOthers?: ((patch: Partial<Row>, stored: Row) => boolean) | undefined
  /** The id of a row that the server has created because of this one, such as the next task of a repeating one. */
  next?: ((row: Row) => string | null) | undefined
  /**
   * Adds to a number that only the server writes, such as logged time. A repeated request with the same key counts
   * once. Resolves to null when the row has been deleted.
   */
  addTime?: ((id: string, amount: number, key: string) => Promise<Row | null>) | undefined
  attachments?: Attachments<Row> | undefined
  /**
   * Returns the fields that have to change on another page, since they hold ids from the settings of their page, such
   * as tags.
   */
  remapIds?: ((row: Row, fromPageId: string, toPageId: string) => Partial<Row>) | undefined
  /**
   * Called when a row moves to another page, also by undo and redo: after it has been created there, and before it is
   * deleted on its old page. `from` is its old id.
   */
  onMove?: ((row: Row, toPageId: string, from: string) => unknown) | undefined
}

export interface CollectionOptions<Row extends RecordRow> extends RowRules<Row>, ChangedPage<Row> {
  noun: string
  provider: RecordProvider<Row>
  queryKey: readonly string[]
  written: WrittenFields<Row>
  toWire: (row: Row) => Wire
  fromWire: (wire: Wire) => Row
  /** Whether new rows are added at the top instead of the end. */
  newFirst?: boolean | undefined
}
