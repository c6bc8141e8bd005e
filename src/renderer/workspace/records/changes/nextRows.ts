import { isEqual, without } from '../rows'
import type { RecordRow } from '../types'
import type { ChangeContext } from './changeContext'

/** Keeps track of the rows that the server creates by itself, such as the next task when a repeating one is ticked. */
export function createNextRows<Row extends RecordRow>({
  next,
  rowOf,
}: Pick<ChangeContext<Row>, 'next' | 'rowOf'>) {
  /** These rows as they were when this window first read them, by their ids. */
  const firstSeen = new Map<string, Row>()

  function note(rows: readonly Row[]) {
    for (const row of next ? rows : []) {
      const id = next?.(row)
      const child = id && !firstSeen.has(id) && rowOf(id, rows)
      if (child) firstSeen.set(id, child)
    }
  }

  /**
   * Removes the rows that the server had created because of something that the edit reverts: unticking a repeating task
   * removes its next one. A row stays if somebody has changed it since, or if the edit itself contains it (`isOwn`).
   */
  function withoutNext(before: readonly Row[], edited: readonly Row[], isOwn: (row: Row) => boolean) {
    if (!next || edited === before) return edited
    const now = new Map(edited.map((row) => [row.id, row]))
    const deleted = new Set(
      before.map((row) => {
        const cause = now.get(row.id)
        return cause && !next(cause) ? next(row) : null
      }),
    )
    const stays = (row: Row) => isOwn(row) || !isEqual(row, firstSeen.get(row.id))
    const remaining = before.filter((row) => deleted.has(row.id) && stays(row))
    for (const { id } of remaining) deleted.delete(id)
    return [...edited.filter(({ id }) => !deleted.has(id)), ...without(remaining, edited)]
  }

  return { note, withoutNext }
}
