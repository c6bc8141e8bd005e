/** The fields that every row has. New rows have a temporary id until the server has stored them. */
export interface RecordRow {
  id: string
  createdAt?: string | undefined
  isSample?: boolean | undefined
  /** The row comes from an imported file and is not stored yet. */
  isImported?: boolean | undefined
}

/** Values of a page's custom properties, by property id. */
export type PropertyValues = Record<string, unknown>

/** A row's link to a page or to one row of it; `label` is the name at the time of linking. */
export interface RowLink {
  kind: 'note' | 'page' | 'task' | 'goal' | 'calendar'
  pageId: string
  rowId: string | null
  label: string
}

/** The calendar event that stands for a task or a note. */
export interface CalendarLink {
  pageId: string
  eventId: string
}

/** The fields that change, or a function that returns them for the current row. */
export type Patch<Row> = Partial<Row> | ((row: Row) => Partial<Row>)

/** Whether a change undoes an edit or makes it again. */
export type Turn = 'undo' | 'redo'

/** The list before and after an edit. Unchanged rows are the same objects in both. */
export interface ListChange<Row> {
  before: readonly Row[]
  after: readonly Row[]
  /** Undefined for an edit that is made for the first time. */
  turn?: Turn | undefined
  /** The key of the row that this edit has moved to another page, or back from there. */
  moved?: string | undefined
}

/** Reads and writes the rows of one type on the server. */
export interface RecordProvider<Row extends RecordRow> {
  /** With `containing`, only the rows that contain this id are needed. Not every server leaves out the others. */
  list: (pageId: string, containing?: string) => Promise<Row[]>
  /**
   * Resolves to the stored row, which has a new id. A repeated request with the same `key` returns the same row.
   *
   * `from` is the id of the row on another page that moves here, or of a deleted row of this page, which the server may
   * restore instead. `base` is the list of the other page, as `list` has returned it. If the row has changed there
   * since, the server reports a conflict (412). Otherwise it deletes the row there in the same step.
   */
  create: (pageId: string, row: Row, key?: string, from?: string, base?: readonly Row[]) => Promise<Row>
  /**
   * `base` is the row that the patch was made on. If lists, maps or long texts in the patch have changed since, the
   * server reports a conflict (412).
   */
  update: (pageId: string, id: string, patch: Partial<Row>, base?: Row) => Promise<Row | null>
  delete: (pageId: string, id: string) => Promise<string>
  /**
   * Resolves to the stored rows, in the given order. `base` is the list that the rows were made from, as `list` has
   * returned it. If it has changed since, the server reports a conflict (412). `turn` marks an undo or a redo.
   */
  replace: (pageId: string, rows: readonly Row[], base?: readonly Row[], turn?: Turn) => Promise<Row[]>
  sample: () => Promise<Row[]>
  /**
   * Whether the `base` of `create` need not come from `list`: it may also be the rows as this window knows them. The
   * server then checks only what the change depends on. Not every server supports this.
   */
  acceptsChanges?: () => boolean
  /**
   * Whether `replace` sends only what changes, instead of the whole list. Its `base` may then also be the rows as this
   * window knows them.
   */
  sendsChanges?: (pageId: string) => boolean
}

/** A change that has failed. It stays in the outbox until one of these functions is called. */
export interface FailedChange<Result> {
  /** Sends the same change again. Without callbacks, the user is asked if it fails once more. */
  retry: (callbacks?: MutationCallbacks<Result>) => void
  discard: () => void
}

export interface MutationCallbacks<Result> {
  onSuccess?: ((result: Result) => void) | undefined
  /** Without this callback, the user is asked whether to send a failed change again. */
  onError?: ((error: unknown, change: FailedChange<Result>) => void) | undefined
  onSettled?: (() => void) | undefined
}

/** A change that shows at once. Callbacks run for every call, even after the component that made it has unmounted. */
export interface Mutation<Variables, Result> {
  mutate: (variables: Variables, callbacks?: MutationCallbacks<Result>) => void
  mutateAsync: (variables: Variables) => Promise<Result>
}
