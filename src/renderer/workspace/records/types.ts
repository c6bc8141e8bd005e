/** What every stored row has. Rows made here carry a temporary id until the server has answered. */
export interface RecordRow {
  id: string
  createdAt?: string | undefined
  isSample?: boolean | undefined
  /** New from a file. */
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

/** The fields that change, or how they follow from the row as it is at this moment. */
export type Patch<Row> = Partial<Row> | ((row: Row) => Partial<Row>)

/** An edit is taken back, or made again. */
export type Turn = 'undo' | 'redo'

/** What an edit made of some rows: the list just before it and just after it, both held by reference. */
export interface ListChange<Row> {
  before: readonly Row[]
  after: readonly Row[]
  /** Nothing for an edit that is made for the first time. */
  turn?: Turn | undefined
  /** The key of the row that has moved to another page with it, or come back from there. */
  moved?: string | undefined
}

/** The only road between the interface and the rows of one type. */
export interface RecordProvider<Row extends RecordRow> {
  list: (pageId: string) => Promise<Row[]>
  /**
   * Answers the stored row, which has an id of its own. Sent again with the same key, it is the same row. `from`: the
   * row on another page that moves here, and is deleted there afterwards, or a deleted one of this page, which may come
   * back as it was. `base`: what `list` answered for the page that it leaves. A server where that row differs by now
   * refuses with 412, and else deletes it there in the same step.
   */
  create: (pageId: string, row: Row, key?: string, from?: string, base?: readonly Row[]) => Promise<Row>
  /** `base`: the row that the patch was made on. A server whose lists or maps differ by now refuses it with 412. */
  update: (pageId: string, id: string, patch: Partial<Row>, base?: Row) => Promise<Row | null>
  delete: (pageId: string, id: string) => Promise<string>
  /**
   * Answers the stored rows in the order given. `base`: what `list` answered, which they were made from. A server whose
   * rows differ by now refuses them with 412. `turn`: it is an edit that undo takes back, or redo makes again.
   */
  replace: (pageId: string, rows: readonly Row[], base?: readonly Row[], turn?: Turn) => Promise<Row[]>
  sample: () => Promise<Row[]>
}

export interface MutationCallbacks<Result> {
  onSuccess?: ((result: Result) => void) | undefined
  /**
   * Without it the user is told, and may send the change again. `again` sends the very same change once more, and
   * without callbacks leaves it to the user from then on.
   */
  onError?: ((error: unknown, again: (callbacks?: MutationCallbacks<Result>) => void) => void) | undefined
  onSettled?: (() => void) | undefined
}

/** A change that shows at once. Callbacks run for every call, also when the screen that called is gone. */
export interface Mutation<Variables, Result> {
  mutate: (variables: Variables, callbacks?: MutationCallbacks<Result>) => void
  mutateAsync: (variables: Variables) => Promise<Result>
}
