import type { RecordRow } from '../records/types'

/** A save that has failed. It is sent again before all later ones, since these were made on it. */
export interface FailedSave {
  send: () => void
  discard: () => void
}

/**
 * The connection of a draft to one stored row. When the user empties the row, it is deleted, and the draft gets a new
 * binding.
 */
export interface Binding<Row> {
  id: string
  /** The id by which the editor knows the row until it is created; null for a new row. */
  from: string | null
  isCreated: boolean
  /** The row as the server has confirmed it, and as it was sent last. */
  confirmed: Row | undefined
  sent: Row | undefined
  /** The stored row, if the editor had to complete it. */
  incomplete?: Row | undefined
  pendingCount: number
  /** The pending saves that have failed, in their order. */
  failed: FailedSave[]
  /**
   * Set while saves are pending and the server has refused one of them. `base` is the row without that save and all
   * later ones, whose changes are sent again together.
   */
  refused?: { base: Row | undefined; saves: FailedSave[] } | undefined
}

export function newBinding<Row>(id: string, from: string | null, row?: Row): Binding<Row> {
  return { id, from, isCreated: false, confirmed: row, sent: row, pendingCount: 0, failed: [] }
}

/** The fields that differ, apart from the id. */
export function changedFields<Row extends RecordRow>(from: Row | undefined, to: Row): Partial<Row> {
  const fields = Object.entries(to) as [keyof Row, unknown][]
  return Object.fromEntries(
    fields.filter(([field, value]) => field !== 'id' && from?.[field] !== value),
  ) as Partial<Row>
}
