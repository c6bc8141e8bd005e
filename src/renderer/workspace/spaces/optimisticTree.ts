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
 * Optimistic updates of the workspace tree. The tree in the cache is always the last one from the server with all
 * pending edits applied to it. So a refused edit is rolled back alone, and a tree that was read while an edit was
 * pending does not hide that edit.
 */
export function createOptimisticTree(client: QueryClient, listSpaces: () => Promise<Space[]>) {
  let base: Tree | undefined
  let edits: readonly Edit[] = []
  const lastOf = new Map<string, Promise<unknown>>()
  const pending = new Set<Promise<unknown>>()

  const replay = () => edits.reduce<Tree>((tree, edit) => edit.update(tree), base ?? [])
  const show = () => {
    // After a sign-out there is no tree to update.
    if (client.getQueryData(spacesKey)) client.setQueryData(spacesKey, replay())
  }
  const refetch = (throwOnError = false) =>
    client.invalidateQueries({ queryKey: spacesKey }, { throwOnError })

  /** Sends requests with the same target one after the other, and retries each while the server does not respond. */
  const enqueue = (target: string, request: () => Promise<unknown>): Promise<unknown> => {
    const before = lastOf.get(target)
    const send = () => withRetry(request)
    const response = before ? before.then(send, send) : send()
    lastOf.set(target, response)
    pending.add(response)
    const forget = () => {
      pending.delete(response)
      if (lastOf.get(target) === response) lastOf.delete(target)
    }
    response.then(forget, forget)
    return response
  }

  /** Waits for all pending requests. Rejects when one of them is refused. */
  const whenSettled = (): Promise<unknown> => {
    const responses = Promise.all(pending)
    responses.catch(() => undefined)
    return responses
  }

  /** The query function of the tree. */
  const load = async ({ signal }: { signal: AbortSignal }): Promise<Tree> => {
    const known = edits.filter((edit) => edit.settled)
    const tree = await listSpaces()
    if (signal.aborted) return tree
    base = tree
    edits = edits.filter((edit) => !known.includes(edit))
    return replay()
  }

  /** Shows a change at once and sends it. Requests with the same `target` are sent in order. */
  const edit = (
    target: string,
    update: (tree: Tree) => Tree,
    request: () => Promise<unknown>,
  ): Promise<unknown> => {
    base ??= client.getQueryData<Tree>(spacesKey)
    const own: Edit = { update, settled: false }
    edits = [...edits, own]
    show()
    const done = () => {
      own.settled = true
    }
    const rollBack = () => {
      edits = edits.filter((other) => other !== own)
      show()
    }
    const response = enqueue(target, request)
    void response.then(done, rollBack).then(() => refetch())
    return response
  }

  /** Creates a space or a page. It shows once the tree has been read again. */
  const create = async <Result>(request: () => Promise<Result>): Promise<Result> => {
    const result = await withRetry(request)
    await withRetry(() => refetch(true)).catch(() => undefined)
    // Components get the new tree a moment later. Callers often open the new page at once, so it has to be there by
    // then.
    await new Promise<void>((shown) => notifyManager.schedule(shown))
    return result
  }

  return { load, edit, create, whenSettled }
}

export type OptimisticTree = ReturnType<typeof createOptimisticTree>
