/*
 * Checks what captures send to the server and how their list behaves around it. The update test
 * calls `provider` directly, while the others write through `captures`, which changes the list
 * before the server has replied. The held server keeps requests open, so the list can be compared
 * before and after an answer.
 */
import { renderHook } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { setAccountId } from '@/lib/server/session'
import { queryClient } from '@/lib/queryClient'
import { leaveRefused, useRefused } from '@/workspace/records/sending/refused'
import { enterAccount } from '@/workspace/records/sending/outbox'
import { heldServer, settle } from '../../../../test/renderer/heldServer'
import { captures, capturesQuery, provider } from './data'
import { emptyCapture, type Capture } from './model'

let server: ReturnType<typeof heldServer>
beforeEach(() => {
  server = heldServer('/api/captures/', '')
})

test.each<[string, Partial<Capture>, object]>([
  ['only the changed fields', { pinned: true }, { pinned: true }],
  ['null when the capture is not filed any more', { triagedTo: null }, { triaged_to: null }],
  [
    'the id of the page, but not its name',
    { triagedTo: { pageId: 'p', pageName: 'P' } },
    { triaged_to: 'p' },
  ],
])('an update sends %s', async (_, patch, body) => {
  // The request is never answered. The `catch` keeps a late rejection from failing the run.
  provider.update('', 'c1', patch).catch(() => undefined)
  expect((await server.request('PATCH')).body).toEqual(body)
})

test('a new capture is the first in the list, both before and after the server has stored it', async () => {
  server.add('Older')
  const read = queryClient.query(capturesQuery)
  await server.answerAll()
  expect((await read)[0]).toMatchObject({ title: 'Older', body: '', pinned: false, triagedTo: null })

  // Reads the cache directly, so looking at the titles causes no request.
  const titles = () => queryClient.getQueryData<Capture[]>(['quick-capture'])?.map(({ title }) => title)
  const capture = emptyCapture({ title: 'Newer' })
  captures.create.mutate(capture)
  expect(titles()).toEqual(['Newer', 'Older'])
  const { title, createdAt } = capture
  const request = await server.request('POST')
  expect(request.body).toEqual({
    title,
    body: '',
    pinned: false,
    triaged_to: null,
    is_sample: false,
    created_at: createdAt,
  })
  await request.answer()
  await settle()
  expect(titles()).toEqual(['Newer', 'Older'])
  // The answer to the POST is enough: the list is not fetched again.
  expect(server.open()).toEqual([])
})

test('unsent and refused changes of an account wait while another account is signed in', async () => {
  // Emptying the cache first makes the next read ask the server, so no rows of the account before
  // are shown.
  const signIn = (id: string) => {
    queryClient.clear()
    void setAccountId(id)
    enterAccount()
  }
  const read = async () => {
    const list = queryClient.query(capturesQuery)
    await server.answerAll()
    return (await list).map(({ title }) => title)
  }
  const questions = () => renderHook(() => useRefused()).result.current.length
  // A stored change that names no account. Its title must not turn up in the list of either
  // account.
  const left = {
    id: 'x',
    list: '["quick-capture"]',
    before: null,
    after: emptyCapture({ title: 'Nobody’s' }),
  }
  localStorage.setItem('nuvra:unsent-changes', JSON.stringify([left]))
  signIn('ada')
  await read()
  captures.create.mutate(emptyCapture({ title: 'Refused' }))
  captures.create.mutate(emptyCapture({ title: 'Unsent' }))
  await (await server.request('POST')).refuse()
  const unsent = await server.request('POST')
  expect(questions()).toBe(1)
  leaveRefused()
  // Status 401 means that the session is not valid, so this change stays unsent and raises no
  // question, unlike the refused one above.
  await unsent.refuse(401)

  signIn('nora')
  expect([await read(), questions()]).toEqual([[], 0])
  leaveRefused()
  signIn('ada')
  expect(await read()).toEqual(['Refused', 'Unsent'])
  // After `ada` has returned, the unsent capture reaches the server. The refused one is only in
  // the list on this device and still waits for a decision.
  expect([server.rows().map(({ title }) => title), questions()]).toEqual([['Unsent'], 1])
})
