import { notifyManager, QueryClient, QueryObserver } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { aSpace } from '../../../../test/renderer/render'
import type { Space } from '../types'
import { createOptimisticTree } from './optimisticTree'
import { spacesKey } from './operations'

test('a new space is on screen when `create` resolves', async () => {
  const client = new QueryClient()
  const server: Space[] = []
  const edits = createOptimisticTree(client, () => Promise.resolve([...server]))
  let screen: readonly Space[] | undefined
  // Notified in batches, as React hooks are.
  const listener = notifyManager.batchCalls(({ data }: { data: readonly Space[] | undefined }) => {
    screen = data
  })
  const leave = new QueryObserver(client, { queryKey: spacesKey, queryFn: edits.load }).subscribe(listener)
  await vi.waitFor(() => expect(screen).toEqual([]))
  await edits.create(() => Promise.resolve(server.push(aSpace('s', 'Studio', []))))
  expect(screen).toMatchObject([{ name: 'Studio' }])
  leave()
})
