import type { RecordRow, MutationCallbacks } from '../records/types'

/** A draft's time as one stored row. Emptying the row ends it, while the writing goes on. */
export interface Binding<Row> {
  id: string
  /** The id by which it was opened. */
  from: string | null
  made: boolean
  /** The draft as the server has it, and as it was sent last. */
  known: Row | undefined
  sent: Row | undefined
  /** What is stored, where that was not complete. */
  bare?: Row | undefined
  /** How many changes wait for their answers, and whether one of them was not taken. */
  open: number
  lost: boolean
  /** Sends a creation that was not taken once more. */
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
