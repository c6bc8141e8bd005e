import type { QueryClient } from '@tanstack/react-query'
import { asRecord, isRecord } from '@/lib/asRecord'
import { randomId } from '@/lib/randomId'
import { isEqual } from '../records/rows'
import { withdrawTarget } from '../records/sending/refused'
import { resume } from '../records/sending/resume'
import { asMutation, type Attempt } from '../records/sending/send'
import { forgetPage } from '../records/sending/outbox'
import { summarizeTreeChange } from './summarizeTreeChange'
import { deletedBy, isEdit, newValues, replacedValues, withEdit, type TreeChange } from './changes'
import type { OptimisticTree } from './optimisticTree'
import { spacesKey } from './operations'
import type { Tree } from './tree'

/** A change as it is stored on this machine when the window closes before the server has confirmed it. */
interface SerializedTreeChange {
  change: TreeChange
  seen: unknown
}

const LIST = JSON.stringify(spacesKey)

/**
 * Sends changes to the tree in the same way as changes to rows: they are retried while the server does not respond, the
 * user is asked about refused ones, and those that are pending when the window closes are sent at the next start.
 */
export function createTreeMutations(
  client: QueryClient,
  optimisticTree: OptimisticTree,
  request: (change: TreeChange, key: string) => Promise<unknown>,
) {
  const tree = () => client.getQueryData<Tree>(spacesKey) ?? []

  let changeCount = 0
  /**
   * What changes have written that were sent again, by space or page, and the number of the last of them. Later changes
   * may replace these values, since they are this window's own.
   */
  const resent = new Map<unknown, { number: number; values: object }>()

  function run(change: TreeChange, key: string): Promise<unknown> {
    const [name, target] = change
    const deleted = deletedBy(tree(), change)
    if (!isEdit(change)) return optimisticTree.create(() => request(change, key))
    // A page whose move to another space is pending or refused would be deleted with its old space.
    const earlier = name === 'deleteSpace' ? optimisticTree.whenSettled() : undefined
    return optimisticTree.edit(
      typeof target === 'string' ? target : name,
      (now) => withEdit(now, change),
      async () => {
        await earlier
        const result = await request(change, key)
        for (const id of deleted) {
          withdrawTarget(id)
          forgetPage(id)
        }
        return result
      },
    )
  }

  function createAttempt(
    change: TreeChange,
    key = randomId(),
    seen = replacedValues(tree(), change),
  ): Attempt<unknown> {
    const summary = summarizeTreeChange(tree(), change)
    const [values, number] = [newValues(change), ++changeCount]
    /** Whether nobody else has changed the values that the change replaces. */
    function isUnchanged() {
      const [now, earlier] = [replacedValues(tree(), change), resent.get(change[1])]
      if (!isRecord(now) || !isRecord(seen)) return isEqual(now, seen)
      const own = asRecord(earlier && earlier.number < number && earlier.values)
      return Object.keys({ ...seen, ...now }).every(
        (name) => isEqual(now[name], seen[name]) || (name in own && isEqual(now[name], own[name])),
      )
    }
    return {
      async send(origin) {
        if (origin !== 'made') {
          // The user wants to delete the page as it is on screen now.
          const isConfirmed = origin === 'retried' && change[0] === 'deletePage'
          if (!isConfirmed && !isUnchanged()) return null
          resent.set(change[1], { number, values: { ...resent.get(change[1])?.values, ...values } })
        }
        return run(change, key)
      },
      asksAgain: isEdit(change) && (!values || 'spaceId' in values),
      entry: {
        id: key,
        list: LIST,
        serialize: (): SerializedTreeChange => ({ change, seen }),
        summary: () => summary,
        target: () => (typeof change[1] === 'string' ? change[1] : ''),
      },
    }
  }

  return {
    ...asMutation(({ change, key }: { change: TreeChange; key?: string | undefined }) =>
      createAttempt(change, key),
    ),
    /**
     * Sends what an earlier window could not send. The tree has to be there first: a change is dropped if somebody else
     * has changed the same values since.
     */
    resume: () =>
      resume(LIST, (serialized, key) => {
        const { change, seen } = serialized as SerializedTreeChange
        return createAttempt(change, key, seen)
      }),
  }
}

export type TreeMutations = ReturnType<typeof createTreeMutations>
