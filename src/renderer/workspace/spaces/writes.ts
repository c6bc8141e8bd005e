import type { QueryClient } from '@tanstack/react-query'
import { randomId } from '@/lib/ids'
import { same } from '../records/rows'
import { withdrawTarget } from '../records/sending/refused'
import { resume } from '../records/sending/resume'
import { asWrite, type Attempt } from '../records/sending/send'
import { forgetPage } from '../records/sending/unsent'
import { aboutTreeChange } from './aboutTreeChange'
import { deletedBy, isEdit, replaced, withEdit, type TreeChange } from './changes'
import type { TreeEdits } from './edits'
import { spacesKey } from './operations'
import type { Tree } from './tree'

/** A change as it is kept on this machine when the page goes before the server has taken it. */
interface KeptChange {
  change: TreeChange
  seen: unknown
}

const LIST = JSON.stringify(spacesKey)

/**
 * Brings changes of the tree to the server, as those to rows are brought there: sent again by themselves while there is
 * no answer, put to the user when they are refused, and kept for the next start when the page goes first.
 */
export function createTreeWrites(
  client: QueryClient,
  edits: TreeEdits,
  request: (change: TreeChange, key: string) => Promise<unknown>,
) {
  const tree = () => client.getQueryData<Tree>(spacesKey) ?? []

  function run(change: TreeChange, key: string): Promise<unknown> {
    const [name, about] = change
    const gone = deletedBy(tree(), change)
    if (!isEdit(change)) return edits.create(() => request(change, key))
    // A page that is still on its way out of its space, or cannot leave it, would be deleted with that.
    const earlier = name === 'deleteSpace' ? edits.earlier() : undefined
    return edits.edit(
      typeof about === 'string' ? about : name,
      (now) => withEdit(now, change),
      async () => {
        await earlier
        const result = await request(change, key)
        for (const id of gone) {
          withdrawTarget(id)
          forgetPage(id)
        }
        return result
      },
    )
  }

  function attempt(change: TreeChange, key = randomId(), seen = replaced(tree(), change)): Attempt<unknown> {
    const about = aboutTreeChange(tree(), change)
    return {
      async send(origin) {
        return origin !== 'made' && !same(replaced(tree(), change), seen) ? null : run(change, key)
      },
      kept: {
        id: key,
        list: LIST,
        describe: (): KeptChange => ({ change, seen }),
        about: () => about,
        target: () => (typeof change[1] === 'string' ? change[1] : ''),
      },
    }
  }

  return {
    ...asWrite(({ change, key }: { change: TreeChange; key?: string | undefined }) => attempt(change, key)),
    /** Takes up what an earlier page could not send, once there is a tree: by then it is known whose that is. */
    resume: () =>
      resume(LIST, (kept, key) => {
        const { change, seen } = kept as KeptChange
        return attempt(change, key, seen)
      }),
  }
}

export type TreeWrites = ReturnType<typeof createTreeWrites>
