import { same } from '../rows'
import type { RecordRow } from '../types'
import type { ChangeContext } from './changeContext'

/** Knows what the server makes of rows by itself, such as the next task of a repeating one that is ticked. */
export function createNextRows<Row extends RecordRow>({
  next,
  rowOf,
}: Pick<ChangeContext<Row>, 'next' | 'rowOf'>) {
  /** How such rows looked at first, by their ids. */
  const made = new Map<string, Row>()

  function note(rows: readonly Row[]) {
    for (const row of next ? rows : []) {
      const id = next?.(row)
      const child = id && !made.has(id) && rowOf(id, rows)
      if (child) made.set(id, child)
    }
  }

  /** The rows as an edit leaves them, without those whose cause it takes away. `isOwn`: it names the row itself. */
  function withoutNext(before: readonly Row[], edited: readonly Row[], isOwn: (row: Row) => boolean) {
    if (!next || edited === before) return edited
    const now = new Map(edited.map((row) => [row.id, row]))
    const gone = new Set(
      before.map((row) => {
        const cause = now.get(row.id)
        return cause && !next(cause) ? next(row) : null
      }),
    )
    // Somebody may have written into one.
    const stays = (row: Row) => isOwn(row) || !same(row, made.get(row.id))
    const kept = before.filter((row) => gone.has(row.id) && stays(row))
    return [...edited.filter(({ id }) => !gone.has(id)), ...kept]
  }

  return { note, withoutNext }
}
