import { titleOf } from '../rows'
import type { ListChange, RecordRow } from '../types'

/*
 * What can happen to the rows of a page. A change is plain data: if the window closes before the server has confirmed
 * it, it is stored, and the next start applies it to the rows as they are then.
 */

export interface Creation<Row> {
  kind: 'create'
  row: Row
  /**
   * The row as it was first sent, if the user has edited it since. The server may have created that version although
   * its response was lost.
   */
  first?: Row | undefined
  /** The id of a deleted row of this page. The server may restore that one instead of creating a new one. */
  from?: string | undefined
}

/** `before` and `after` hold only the fields that change. `before` is empty when the row was not loaded. */
export interface Edit<Row> {
  kind: 'edit'
  id: string
  /** The title of the row, which may be deleted by the time that the user is asked about this change. */
  title?: string | undefined
  before: Partial<Row>
  after: Partial<Row>
  /**
   * The values that the edit has replaced on screen, where they are not those in `before`, since an earlier change had
   * failed or was sent again.
   */
  replaced?: Partial<Row> | undefined
  /** Set after a conflict: the row, as somebody else had changed it, into which this change was merged. */
  over?: Row | undefined
}

/** `seen` is the row that the patch was made on, if it was loaded. */
export function editOf<Row extends RecordRow>(
  id: string,
  patch: Partial<Row>,
  seen: Row | undefined,
): Edit<Row> {
  const fields = Object.keys(patch) as (keyof Row)[]
  const before = Object.fromEntries(seen ? fields.map((field) => [field, seen[field]]) : []) as Partial<Row>
  return { kind: 'edit', id, title: seen && titleOf(seen), before, after: patch }
}

export interface Removal<Row> {
  kind: 'remove'
  id: string
  /** The deleted row, or `{}` when it was not loaded. */
  before: Partial<Row>
}

/** Moves a row to another page, where it becomes a new row: `copy`. */
export interface Move<Row> {
  kind: 'move'
  row: Row
  copy: Row
  toPageId: string
}

/** Adds to a number that only the server writes, such as the time logged for a task. */
export interface Addition {
  kind: 'add'
  id: string
  amount: number
}

/** A change to the whole list: an import, a new order, example rows, or an undo or redo. */
export interface ListEdit<Row> extends ListChange<Row> {
  kind: 'list'
  /** The server's rows just before this change. */
  over?: readonly Row[] | undefined
}

/** The id of the row that a change is about. Undefined for a new row and for a change to the whole list. */
export function rowIdOf<Row extends { id: string }>(change: RowChange<Row>): string | undefined {
  if (change.kind === 'move') return change.row.id
  return change.kind === 'create' || change.kind === 'list' ? undefined : change.id
}

export type RowChange<Row> = Creation<Row> | Edit<Row> | Removal<Row> | Move<Row> | Addition | ListEdit<Row>
