import { isEqual } from '@/workspace/records/rows'
import type { Patch, RecordRow } from '@/workspace/records/types'

/** Returns a patch with the changes that follow from it, such as completed subtasks when a task is done. */
export type Adjust<Row> = (patch: Partial<Row>, row: Row) => Partial<Row>

/**
 * Remembers the result for as long as the row stays the same: a function that is not pure could give another one the
 * second time.
 */
function memoizeByRow<Row extends RecordRow>(change: (row: Row) => Partial<Row>) {
  let last: { row: Row; fields: Partial<Row> } | undefined
  return (row: Row) => {
    if (last?.row !== row) last = { row, fields: change(row) }
    return last.fields
  }
}

/** Returns the argument of `RowCollection.update` for an edit of a row on screen. */
export function updateOf<Row extends RecordRow>(
  shown: readonly Row[],
  id: string,
  fields: Patch<Row>,
  adjust: Adjust<Row> = (patch) => patch,
) {
  const seen = shown.find((row) => row.id === id)
  if (typeof fields === 'function')
    return { id, seen, patch: memoizeByRow((row: Row) => adjust(fields(row), row)) }
  return { id, seen, patch: seen ? adjust(fields, seen) : fields }
}

/** Whether an update has no effect, as when a field is left unchanged. */
export function changesNothing<Row extends RecordRow>({ seen, patch }: ReturnType<typeof updateOf<Row>>) {
  if (!seen) return false
  const fields = typeof patch === 'function' ? patch(seen) : patch
  return isEqual({ ...seen, ...fields }, seen)
}
