import { notifyManager, type QueryClient } from '@tanstack/react-query'
import { withRetry } from '../records/sending/errors'
import type { Space } from '../types'
import { spacesKey } from './operations'
import type { Tree } from './tree'

interface Edit {
  update: (tree: Tree) => Tree
  settled: boolean
}

/**
 * Shows changes of the workspace tree before the server has answered. The tree in the cache is always the server's
 * last one with the open edits played over it, so a refused edit takes back itself and nothing else, and a tree
 * that was read while an edit was on its way cannot hide that edit.
 */
export function createOptimisticTree(client: QueryClient, listSpaces: () => Promise<Space[]>) {
  let base: Tree | undefined
  let edits: readonly Edit[] = []
  const lastOf = new Map<string, Promise<unknown>>()

  const replay = () => edits.reduce<Tree>((tree, edit) => edit.update(tree), base ?? [])
  const show = () => {
    // After a sign-out there is no tree to show anything in.
    if (client.getQueryData(spacesKey)) client.setQueryData(spacesKey, replay())
  }
  const reread = (throwOnError = false) => client.invalidateQueries({ queryKey: spacesKey }, { throwOnError })

  /** Requests about one thing leave in the order in which they were made, each as often as it gets no answer. */
  const inTurn = (target: string, request: () => Promise<unknown>): Promise<unknown> => {
    const before = lastOf.get(target)
    const ask = () => withRetry(request)
    const mine = before ? before.then(ask, ask) : ask()
    lastOf.set(target, mine)
    const forget = () => {
      if (lastOf.get(target) === mine) lastOf.delete(target)
    }
    mine.then(forget, forget)
    return mine
  }

  /** Everything asked for so far; fails when some of it was refused. */
  const earlier = (): Promise<unknown> => {
    const answers = Promise.all(lastOf.values())
    answers.catch(() => undefined)
    return answers
  }

  /** The fetch of the tree. */
  const load = async ({ signal }: { signal: AbortSignal }): Promise<Tree> => {
    const known = edits.filter((edit) => edit.settled)
    const tree = await listSpaces()
    if (signal.aborted) return tree
    base = tree
    edits = edits.filter((edit) => !known.includes(edit))
    return replay()
  }

  /** Shows a change and sends it; `target` names what it is about. */
  const edit = (
    target: string,
    update: (tree: Tree) => Tree,
    request: () => Promise<unknown>,
  ): Promise<unknown> => {
    base ??= client.getQueryData<Tree>(spacesKey)
    const mine: Edit = { update, settled: false }
    edits = [...edits, mine]
    show()
    const done = () => {
      mine.settled = true
    }
    const rollBack = () => {
      edits = edits.filter((other) => other !== mine)
      show()
    }
    const answer = inTurn(target, request)
    void answer.then(done, rollBack).then(() => reread())
    return answer
  }

  /** For what the server has to make first: it shows once the tree has been read again. */
  const create = async <Result>(request: () => Promise<Result>): Promise<Result> => {
    const result = await withRetry(request)
    await withRetry(() => reread(true)).catch(() => undefined)
    // The screen hears of the new tree a moment later. What was made is often opened at once, and has to be there.
    await new Promise<void>((shown) => notifyManager.schedule(shown))
    return result
  }

  return { load, edit, create, earlier }
}

export type OptimisticTree = ReturnType<typeof createOptimisticTree>
