/*
 * Checks that `create` resolves only after a subscribed observer has received the new tree. An
 * array plays the server and `load` gets a fresh copy of it, so the new space can reach `screen`
 * only through another read.
 */
import { notifyManager, QueryClient, QueryObserver } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { aSpace } from '../../../../test/renderer/render'
import type { Space } from '../types'
import { createTreeEdits } from './edits'
import { spacesKey } from './operations'

test('what was made is on screen when its maker hears of it', async () => {
  const client = new QueryClient()
  const server: Space[] = []
  const edits = createTreeEdits(client, () => Promise.resolve([...server]))
  let screen: readonly Space[] | undefined
  // As hooks listen.
  const listener = notifyManager.batchCalls(({ data }: { data: readonly Space[] | undefined }) => {
    screen = data
  })
  const leave = new QueryObserver(client, { queryKey: spacesKey, queryFn: edits.load }).subscribe(listener)
  await vi.waitFor(() => expect(screen).toEqual([]))
  // `push` resolves with the new length of the array, not with a space, so the name expected below
  // cannot come from the result of the request.
  await edits.create(() => Promise.resolve(server.push(aSpace('s', 'Studio', []))))
  expect(screen).toMatchObject([{ name: 'Studio' }])
  leave()
})
