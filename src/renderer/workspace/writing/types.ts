import type { RowCollection } from '../records/rowCollection'
import type { Patch, RecordRow } from '../records/types'

export interface AutosaveOptions<Row extends RecordRow> {
  rows: RowCollection<Row>
  /** The stored row to write in; null for a new one, which is made with its first words. */
  id: string | null
  /** A row without a word in it. It also takes over where one was emptied. */
  fresh: (emptied?: Row) => Row
  isBlank: (row: Row) => boolean
  /** Adds what a stored row needs to be written in. That alone is no change. */
  complete?: ((row: Row) => Row) | undefined
  /** The words of a row that somebody else deletes stay, as those of a new one. By default they go, too. */
  outlives?: boolean | undefined
  /** The row goes by another id now; null stands for a row that is not made yet. */
  onMove?: ((from: string | null, to: string | null) => void) | undefined
}

/** What is known about the last words: since when the server has them, or that it did not take them. */
export interface SaveState {
  savedAt: Date | null
  failed: boolean
}

/** A row that is being written in and saves itself. */
export interface Autosave<Row> {
  /** As it is on screen; nothing until the stored row has arrived. */
  row: () => Row | undefined
  state: () => SaveState
  subscribe: (listener: () => void) => () => void
  edit: (patch: Patch<Row>) => void
  /** Saves the last words now. */
  flush: () => void
  /** Takes over the row as it is stored by now, unless words of its own wait to be saved. */
  refresh: (all: readonly Row[]) => void
  /** Whether this is the row of that id; null stands for a row that is not made yet. */
  is: (id: string | null) => boolean
  /**
   * Saves what is pending when the window closes or loses the focus. Returns a cleanup function for when the editor
   * unmounts, which saves as well.
   */
  attach: () => () => void
  /** Deletes the row; nothing is saved after that. */
  remove: () => void
}
