import type { RowCollection } from '../records/rowCollection'
import type { Patch, RecordRow } from '../records/types'

export interface AutosaveOptions<Row extends RecordRow> {
  rows: RowCollection<Row>
  /** The row to edit; null for a new one, which is created as soon as something is typed. */
  id: string | null
  /**
   * Returns an empty row. When the user has emptied a row, it is called with that one, and the editor continues with
   * the result.
   */
  createEmpty: (emptied?: Row) => Row
  isBlank: (row: Row) => boolean
  /** Adds what the editor needs but a stored row may lack. This alone is not saved. */
  complete?: ((row: Row) => Row) | undefined
  /**
   * Whether the text stays on screen, as that of a new row, when somebody else deletes the row. By default it
   * disappears.
   */
  survivesDeletion?: boolean | undefined
  /** Called when the id of the row changes; null stands for a row that is not created yet. */
  onMove?: ((from: string | null, to: string | null) => void) | undefined
}

/** `savedAt` is null while there are unsaved edits. `failed`: the last save has failed. */
export interface SaveState {
  savedAt: Date | null
  failed: boolean
}

/** A row that is saved while the user types in it. */
export interface Autosave<Row> {
  /** The row as it is on screen; undefined until it is loaded. */
  row: () => Row | undefined
  state: () => SaveState
  subscribe: (listener: () => void) => () => void
  edit: (patch: Patch<Row>) => void
  /** Saves the latest edits now. */
  flush: () => void
  /** Shows the row as it is stored now, unless it has unsaved edits. */
  refresh: (all: readonly Row[]) => void
  /** Whether the draft belongs to the row with this id; null stands for a row that is not created yet. */
  is: (id: string | null) => boolean
  /**
   * Saves the latest edits whenever the window closes or loses the focus. Call the returned function when the editor
   * unmounts: it saves once more, and stops this.
   */
  attach: () => () => void
  /** Deletes the row; nothing is saved after that. */
  remove: () => void
}
