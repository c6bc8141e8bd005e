import { randomId } from '@/lib/randomId'
import { ApiError } from '@/lib/server/api'
import { isUnchanged } from '../merge/mergeRow'
import { isDeferred } from '../sending/errors'
import { CONFLICT_POLICY } from '../sending/conflictPolicy'
import { withdrawRefused, withdrawTarget } from '../sending/refused'
import type { Attempt } from '../sending/send'
import type { RecordRow } from '../types'
import type { ChangeContext } from './changeContext'
import type { Removal } from './rowChange'

export function createRemovals<Row extends RecordRow>(context: ChangeContext<Row>) {
  const { pageId, provider, written, attachments } = context
  const { ids, list, refused, ownValues, rowOf, currentRows } = context

  async function erase(id: string): Promise<void> {
    try {
      await provider.delete(pageId, id)
    } catch (error) {
      // The row is deleted already.
      if (!(error instanceof ApiError && error.status === 404)) throw error
    }
  }

  /**
   * Withdraws the question about a refused new row that is being deleted. Returns whether the user was asked: while the
   * row is sent again, nobody is.
   */
  function withdrawQuestion(id: string): boolean {
    const refusal = refused.get(id)
    if (!refusal) return false
    refusal.row = undefined
    return refusal.question !== undefined && withdrawRefused(refusal.question)
  }

  function remove(change: Removal<Row>, key = randomId()): Attempt<null> {
    const { id, before } = change
    return context.createAttempt<null>(change, key, (origin) => {
      const { deletesEdited } = CONFLICT_POLICY[origin]
      // The user wants to delete the row that is on screen now.
      const seen = origin === 'retried' ? rowOf(id, list.cached()) : undefined
      const isLike = (row: Row, known: Partial<Row>) =>
        isUnchanged(row, known, written, ownValues.all(ids.key(id)))
      const mayDelete = (row: Row) => deletesEdited || isLike(row, before) || (seen && isLike(row, seen))
      const wasAsked = withdrawQuestion(id)
      return list.run({
        after: [ids.key(id)],
        optimistic: (rows) => rows.filter((row) => row.id !== ids.current(id) || !mayDelete(row)),
        async send(known) {
          const refusal = refused.get(id)
          // The window is closing, and the request that creates the row has no response yet. The next start creates the
          // row, and has to delete it as well.
          if (refusal && !wasAsked && isDeferred(refusal.reason)) throw refusal.reason
          // The row was never created, so there is nothing to delete.
          if (refusal) {
            withdrawQuestion(id)
            return null
          }
          const row = origin === 'made' ? undefined : rowOf(id, await currentRows(origin, known))
          if (row && !mayDelete(row)) return null
          if (row || origin === 'made') {
            await erase(ids.current(id))
            attachments?.remove(ids.current(id))
          }
          withdrawTarget(ids.current(id))
          return null
        },
        refetch: () => false,
      })
    })
  }

  return { remove, erase }
}
