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
}

/** Both sides name the fields that change, `before` as far as they were known. */
export interface Edit<Row> {
  kind: 'edit'
  id: string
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
}

export type RowChange<Row> = Creation<Row> | Edit<Row> | Removal<Row> | Move<Row> | Addition | ListEdit<Row>
