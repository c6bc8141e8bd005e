import type { RecordRow } from './types'

/** The title or name of a row. */
export function titleOf(row: object): string {
  const { title, name = '' } = row as { title?: string; name?: string }
  return (title ?? name).trim()
}

/** Sorts the rows in the order of `ids`. Rows that are not in it follow at the end. */
export function inOrder<Row extends RecordRow>(
  rows: readonly Row[],
  ids: readonly string[],
  idOf = ({ id }: Row) => id,
): Row[] {
  const indexes = new Map(ids.map((id, index) => [id, index]))
  const indexOf = (row: Row) => indexes.get(idOf(row)) ?? ids.length
  return [...rows].sort((a, b) => indexOf(a) - indexOf(b))
}

/** Replaces the row with the same id. If there is none, adds the row at the end or at the top. */
export function withRow<Row extends RecordRow>(
  rows: readonly Row[],
  row: Row,
  newFirst = false,
): readonly Row[] {
  if (rows.some(({ id }) => id === row.id)) return rows.map((other) => (other.id === row.id ? row : other))
  return newFirst ? [row, ...rows] : [...rows, row]
}

/** The rows that are not in `others`, compared by their ids. */
export function without<Row extends RecordRow>(rows: readonly Row[], others: readonly Row[]): Row[] {
  const ids = new Set(others.map(({ id }) => id))
  return rows.filter(({ id }) => !ids.has(id))
}

/** Whether two values are deeply equal. For plain data only. */
export function isEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  if (Array.isArray(a) !== Array.isArray(b)) return false
  const [left, right] = [a as Record<string, unknown>, b as Record<string, unknown>]
  const keys = Object.keys(left)
  return (
    keys.length === Object.keys(right).length &&
    keys.every((key) => key in right && isEqual(left[key], right[key]))
  )
}

/**
 * Reuses the old objects for rows that did not change, even if they have moved, so that only changed rows render again.
 */
export function reuseRows<Row extends RecordRow>(before: readonly Row[] | undefined, rows: readonly Row[]) {
  if (!before) return rows
  let byId: Map<string, Row> | undefined
  const reused = rows.map((row, index) => {
    const here = before[index]
    if (here === row) return row
    byId ??= here?.id === row.id ? undefined : new Map(before.map((known) => [known.id, known]))
    const known = here?.id === row.id ? here : byId?.get(row.id)
    return known && isEqual(known, row) ? known : row
  })
  return reused.length === before.length && reused.every((row, index) => row === before[index])
    ? before
    : reused
}

interface Completable {
  status: string
  completedAt: string | null
}

/** Predicts `completedAt` until the server's own value has been read. */
export function completion<Row extends Completable>(
  row: Row,
  { status }: Partial<Row>,
  now: string,
): Partial<Row> {
  if (!status || status === row.status) return {}
  return { completedAt: status === 'done' ? now : null } as Partial<Row>
}
