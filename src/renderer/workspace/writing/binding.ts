import type { RecordRow, MutationCallbacks } from '../records/types'

/**
 * The connection of a draft to one stored row. When the user empties the row, it is deleted, and the draft gets a new
 * binding.
 */
export interface Binding<Row> {
  id: string
  /** The id by which the editor knows the row until it is created; null for a new row. */
  from: string | null
  made: boolean
  /** The row as the server has confirmed it, and as it was sent last. */
  known: Row | undefined
  sent: Row | undefined
  /** The stored row, if the editor had to complete it. */
  bare?: Row | undefined
  /** The number of pending saves, and whether one of them has failed. */
  open: number
  lost: boolean
  /** Sends a new row again that could not be created. */
  remake?: { first: Row; send: (callbacks: MutationCallbacks<Row>) => void } | undefined
}

export function newBinding<Row>(id: string, from: string | null, row?: Row): Binding<Row> {
  return { id, from, made: false, known: row, sent: row, open: 0, lost: false }
}

/** The fields that differ, apart from the id. */
export function changes<Row extends RecordRow>(from: Row | undefined, to: Row): Partial<Row> {
  const fields = Object.entries(to) as [keyof Row, unknown][]
  return Object.fromEntries(
    fields.filter(([field, value]) => field !== 'id' && from?.[field] !== value),
  ) as Partial<Row>
}
