import { randomId } from '@/lib/ids'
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
  const { ids, list, refused, rewritten, rowOf, rowsFor } = context

  async function erase(id: string): Promise<void> {
    try {
      await provider.delete(pageId, id)
    } catch (error) {
      // The row is deleted already.
      if (!(error instanceof ApiError && error.status === 404)) throw error
    }
  }

  /** Withdraws the question about a refused new row that is being deleted. Returns whether there was one. */
  function withdrawNew(id: string): boolean {
    const lost = refused.get(id)
    if (!lost) return false
    const wasAsked = lost.row !== undefined
    lost.row = undefined
    if (lost.question) withdrawRefused(lost.question)
    return wasAsked
  }

  function remove(change: Removal<Row>, key = randomId()): Attempt<null> {
    const { id, before } = change
    return context.attempt<null>(change, key, (origin) => {
      const { clears } = CONFLICT_POLICY[origin]
      const mayGo = (row: Row) => clears || isUnchanged(row, before, written, rewritten.get(ids.key(id)))
      const wasAsked = withdrawNew(id)
      return list.run({
        after: [ids.key(id)],
        optimistic: (rows) => rows.filter((row) => row.id !== ids.current(id) || !mayGo(row)),
        async send(known) {
          const unmade = refused.get(id)
          // The window is closing, and the creation of the row has no answer yet. The next start creates the row, and
          // has to delete it as well.
          if (unmade && !wasAsked && isDeferred(unmade.reason)) throw unmade.reason
          // The row was never created, so there is nothing to delete.
          if (unmade) return null
          const row = origin === 'made' ? undefined : rowOf(id, await rowsFor(origin, known))
          if (row && !mayGo(row)) return null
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
