import type { RecordRow, MutationCallbacks } from '../records/types'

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
  /** The number of pending saves, and whether one of them has failed. */
  pendingCount: number
  hasFailed: boolean
  /** Sends a new row again that could not be created. */
  retryCreate?: { first: Row; send: (callbacks: MutationCallbacks<Row>) => void } | undefined
}

export function newBinding<Row>(id: string, from: string | null, row?: Row): Binding<Row> {
  return { id, from, isCreated: false, confirmed: row, sent: row, pendingCount: 0, hasFailed: false }
}

/** The fields that differ, apart from the id. */
export function changedFields<Row extends RecordRow>(from: Row | undefined, to: Row): Partial<Row> {
  const fields = Object.entries(to) as [keyof Row, unknown][]
  return Object.fromEntries(
    fields.filter(([field, value]) => field !== 'id' && from?.[field] !== value),
  ) as Partial<Row>
}
