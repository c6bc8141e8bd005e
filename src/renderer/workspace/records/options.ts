import type { RowChange } from './changes/rowChange'
import type { WrittenFields } from './fieldKinds'
import type { RowCollection } from './rowCollection'
import type { Origin } from './sending/conflictPolicy'
import type { RecordProvider, RecordRow } from './types'
import type { Wire } from './wire/wireForm'

export type PageOf<Row extends RecordRow> = (pageId: string) => RowCollection<Row>

/** What this machine keeps under a row's id, such as a picture. */
interface Attachments<Row> {
  /** Copies it from the id that the row had before, also after its removal; answers the row as it now stands. */
  copy: (fromId: string, row: Row) => Row
  /** As `copy`, where the id before is no longer in use. */
  move: (fromId: string, row: Row) => Row
  remove: (id: string) => void
}

/** A page, for whoever follows a change to its rows. */
export interface ChangedPage<Row extends RecordRow> {
  pageId: string
  /** The rows of another page, or of this one. */
  pageOf: PageOf<Row>
}

/** What is special about the rows of one type, as far as changes to them are concerned. */
export interface RowRules<Row extends RecordRow> {
  /** What fields were called in earlier versions: a change to them may still wait to be sent. */
  oldNames?: Readonly<Record<string, keyof Row>> | undefined
  /** What a change brings along until the server's own value is read. */
  stamp?: ((row: Row, patch: Partial<Row>, now: string) => Partial<Row>) | undefined
  /**
   * Completes what a change does to a row that somebody else has changed since, such as a total that both of them move.
   */
  afterMerge?:
    ((patch: Partial<Row>, row: Row, before: Partial<Row>, after: Partial<Row>) => Partial<Row>) | undefined
  /**
   * Runs once the server has confirmed a change, also one that an earlier window has left behind. If the window closes
   * before the returned promise has settled, the next start runs it again.
   */
  onConfirmed?:
    | ((change: RowChange<Row>, page: ChangedPage<Row>, origin: Origin) => Promise<unknown> | undefined)
    | undefined
  /** Whether an edit has changed other rows of the page, too, on the server. `stored`: the edited row. */
  affectsOthers?: ((patch: Partial<Row>, stored: Row) => boolean) | undefined
  /** The id of what the server has made because a row is as it is, such as the next task of a repeating one. */
  next?: ((row: Row) => string | null) | undefined
  /** Adds to what only the server writes. With the same key it counts once; null when the row is gone. */
  addTime?: ((id: string, amount: number, key: string) => Promise<Row | null>) | undefined
  attachments?: Attachments<Row> | undefined
  /** What a row holds on another page in place of what only its own page knows, such as the ids of its tags. */
  remapIds?: ((row: Row, fromPageId: string, toPageId: string) => Partial<Row>) | undefined
  /**
   * Gets a row as it stands on the page that it moves to, before it leaves under the id that it had; also when undo
   * brings it back, and redo takes it away again.
   */
  onMove?: ((row: Row, toPageId: string, from: string) => unknown) | undefined
}

export interface CollectionOptions<Row extends RecordRow> extends RowRules<Row>, ChangedPage<Row> {
  /** What one row is called. */
  noun: string
  provider: RecordProvider<Row>
  queryKey: readonly string[]
  written: WrittenFields<Row>
  toWire: (row: Row) => Wire
  fromWire: (wire: Wire) => Row
  /** New rows stand at the top; without it, at the end. */
  newFirst?: boolean | undefined
}
