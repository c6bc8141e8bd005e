import { textOrNull } from './fields.ts'
import type { RowType } from './type.ts'

const stamp = (status: unknown, now: string) => ({ completed_at: status === 'done' ? now : null })

/**
 * Derives `completed_at` from the status. A row that undo marks as done again gets the time at which it was done
 * before.
 */
export const completion = {
  serverFields: (row, now) => stamp(row.status, (row.completed_at as string | null | undefined) ?? now),
  imported: { completed_at: textOrNull() },
  derive: (after, before, now, doneAt) =>
    after.status === before.status ? {} : stamp(after.status, doneAt ?? now),
} satisfies Partial<RowType>
