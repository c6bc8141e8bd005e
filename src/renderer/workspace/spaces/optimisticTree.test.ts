/*
 * Checks that `create` waits for the request, for the reread of the tree and for its observers to
 * be notified. The batched listener hears of new data later than the cache does, so a `create`
 * that resolved right after the reread could leave `screen` without the new space.
 */
import { notifyManager, QueryClient, QueryObserver } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { aSpace } from '../../../../test/renderer/render'
import type { Space } from '../types'
import { createOptimisticTree } from './optimisticTree'
import { spacesKey } from './operations'

test('a new space is on screen when `create` resolves', async () => {
  const client = new QueryClient()
  const server: Space[] = []
  const optimisticTree = createOptimisticTree(client, () => Promise.resolve([...server]))
  let screen: readonly Space[] | undefined
  // Notified in batches, as React hooks are.
  const listener = notifyManager.batchCalls(({ data }: { data: readonly Space[] | undefined }) => {
    screen = data
  })
  const unsubscribe = new QueryObserver(client, {
    queryKey: spacesKey,
    queryFn: optimisticTree.load,
  }).subscribe(listener)
  // The first, empty tree has to arrive before `create` runs; the space expected below can then
  // come only from the reread.
  await vi.waitFor(() => expect(screen).toEqual([]))
  await optimisticTree.create(() => Promise.resolve(server.push(aSpace('s', 'Studio', []))))
  expect(screen).toMatchObject([{ name: 'Studio' }])
  unsubscribe()
})
