import type { QueryClient } from '@tanstack/react-query'
import { isRecord } from '@/lib/asRecord'
import { randomId } from '@/lib/randomId'
import { isEqual } from '../records/rows'
import type { Origin } from '../records/sending/conflictPolicy'
import { createOwnValues } from '../records/sending/ownValues'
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

  const ownValues = createOwnValues()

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
    const [values, own] = [newValues(change), ownValues.begin()]
    const target = typeof change[1] === 'string' ? change[1] : ''
    /** Whether nobody else has changed the values that the change replaces. */
    function isUnchanged(origin: Origin) {
      const [now, earlier] = [replacedValues(tree(), change), own.earlier(target)]
      if (!isRecord(now) || !isRecord(seen)) return isEqual(now, seen)
      // The user wants to delete what is on screen now. But a space may have got new pages, which nobody wants to delete.
      const isConfirmed = origin === 'retried' && deletedBy(tree(), change).length > 0
      return Object.keys({ ...seen, ...now }).every(
        (name) =>
          (isConfirmed && name !== 'pages') ||
          [seen, ...earlier].some((known) => name in known && isEqual(now[name], known[name])),
      )
    }
    return {
      async send(origin) {
        const isWanted = origin === 'made' || isUnchanged(origin)
        if (origin !== 'made') own.add(target, values ?? {})
        return isWanted ? run(change, key) : null
      },
      // Only new values, such as a name, are sent again without a question.
      asksAgain: isEdit(change) && (!values || 'spaceId' in values),
      isObsolete: () => isEdit(change) && isEqual(withEdit(tree(), change), tree()),
      entry: {
        id: key,
        list: LIST,
        serialize: (): SerializedTreeChange => ({ change, seen }),
        summary: () => summary,
        target: () => target,
        parts: () => Object.keys(values ?? {}),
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
