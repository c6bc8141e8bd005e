import type { ListChange } from '../types'

/*
 * What can happen to the rows of a page. A change is plain data: one that the server has not taken when the window goes
 * is kept as it is, and made on the rows as they are at the next start.
 */

export interface Creation<Row> {
  kind: 'create'
  row: Row
  /** As it was sent first, where it has been written into since: the server may have made that one unheard. */
  first?: Row | undefined
  /** A deleted row of this page, which may come back as it was instead. */
  from?: string | undefined
}

/** Both sides name the fields that change, `before` as far as they were known. */
export interface Edit<Row> {
  kind: 'edit'
  id: string
  /** What the row was called. Somebody may have deleted it by the time that its user is asked about it. */
  title?: string | undefined
  before: Partial<Row>
  after: Partial<Row>
  /** The row as somebody else had left it by the time that the server took the change. */
  over?: Row | undefined
}

export interface Removal<Row> {
  kind: 'remove'
  id: string
  /** As it was then, as far as that was known. */
  before: Partial<Row>
}

/** A row becomes another one on another page. */
export interface Move<Row> {
  kind: 'move'
  row: Row
  copy: Row
  toPageId: string
}

/** Adds to what only the server writes. */
export interface Addition {
  kind: 'add'
  id: string
  amount: number
}

/** A file, a new order, examples, or an edit that is undone. */
export interface ListEdit<Row> extends ListChange<Row> {
  kind: 'list'
  /** The rows as the server had them just before. */
  over?: readonly Row[] | undefined
}

/** The row that a change is about, unless it is a new one or one of many. */
export function rowIdOf<Row extends { id: string }>(change: RowChange<Row>): string | undefined {
  if (change.kind === 'move') return change.row.id
  return change.kind === 'create' || change.kind === 'list' ? undefined : change.id
}

export type RowChange<Row> = Creation<Row> | Edit<Row> | Removal<Row> | Move<Row> | Addition | ListEdit<Row>
