import { replaceEqualDeep } from '@tanstack/react-query'
import type { RecordRow } from './types'

/** The rows in the order of `ids`; rows that are not named follow, as new ones do. */
export function inOrder<Row extends RecordRow>(rows: readonly Row[], ids: readonly string[]): Row[] {
  const places = new Map(ids.map((id, place) => [id, place]))
  const placeOf = ({ id }: Row) => places.get(id) ?? ids.length
  return [...rows].sort((a, b) => placeOf(a) - placeOf(b))
}

/** Rows that did not change stay the same objects, wherever they moved, so that only changed ones are drawn again. */
export function keepRows<Row extends RecordRow>(
  before: readonly Row[] | undefined,
  rows: readonly Row[],
): readonly Row[] {
  if (!before) return rows
  const known = new Map(before.map((row) => [row.id, row]))
  const kept = rows.map((row) => replaceEqualDeep<Row>(known.get(row.id), row))
  return kept.length === before.length && kept.every((row, place) => row === before[place]) ? before : kept
}

interface Completable {
  status: string
  completedAt: string | null
}

/** When a row was done, as long as the server's own stamp is not read yet. */
export function completion<Row extends Completable>(
  row: Row,
  { status }: Partial<Row>,
  now: string,
): Partial<Row> {
  if (!status || status === row.status) return {}
  return { completedAt: status === 'done' ? now : null } as Partial<Row>
}
