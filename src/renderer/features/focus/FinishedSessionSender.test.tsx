import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, it, test, vi } from 'vitest'
import { heldServer, settle } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, nora, renderInWorkspace } from '../../../../test/renderer/render'
import { discardRefused, retryRefused, useRefused } from '@/workspace/records/sending/refused'
import { requestSending, finishedSessions, storeFinished } from './finishedSessions'
import { FinishedSessionSender } from './FinishedSessionSender'
import { newSession } from './model'

const spaces = [aSpace('s', 'Studio', [aPage('p1', 'focus'), aPage('p2', 'tasks')])]

function storeSession(pageId = 'p1', account?: string, focusMinutesLogged = 25) {
  const plan = { focusMinutes: 25, breakMinutes: 5, cycles: 1 }
  const session = newSession({ plan, taskId: 't1', taskPageId: 'p2' })
  storeFinished({ pageId, account, session: { ...session, focusMinutesLogged } })
  return session.id
}
afterEach(() => vi.useRealTimers())

const questions = () => renderHook(() => useRefused()).result.current
const sendAgain = () =>
  act(async () => {
    requestSending()
    await settle()
  })

test('a session is sent again until the server has stored it and its time, and counts once', async () => {
  const server = heldServer('/api/focus-sessions/', 'sessions')
  const id = storeSession()
  renderInWorkspace(<FinishedSessionSender />, { spaces })
  const create = await server.request('POST')
  expect(create.path).toBe(`/api/focus-sessions/?key=${id}`)
  // The session is already being sent.
  await sendAgain()
  expect(server.open()).toHaveLength(1)
  await create.refuse(403)
  expect(finishedSessions()).toHaveLength(1)
  // The user decides about a refused session. Until then it is not sent again.
  expect(questions().map(({ entry }) => entry?.summary().name)).toEqual(['A focus session'])
  await sendAgain()
  expect(server.open()).toEqual([])

  act(retryRefused)
  // The response to the first request may have been lost, so the list is read before the session is created again.
  await (await server.request('GET')).answer()
  await (await server.request('POST')).answer()
  const log = await server.request('POST')
  expect([log.path, log.body]).toEqual([`/api/tasks/t1/log-time/?key=${id}`, { minutes: 25 }])
  await log.refuse(403)

  act(retryRefused)
  const second = await server.request('POST')
  expect(second.path).toBe(log.path)
  await second.answer()
  expect(finishedSessions()).toEqual([])
})

it.each([
  ['session', 'p1', 410],
  ['page', 'deleted', 404],
])('adds the time to the task even if the %s has been deleted', async (_, pageId, status) => {
  const server = heldServer('/api/focus-sessions/', 'sessions')
  storeSession(pageId, nora.id)
  renderInWorkspace(<FinishedSessionSender />, { spaces })
  await (await server.request('POST')).refuse(status)
  const log = await server.request('POST')
  expect(log.path).toMatch('log-time')
  await log.answer()
  expect(finishedSessions()).toEqual([])
})

test('a session with a title that is too long is recorded with the beginning of it', async () => {
  const server = heldServer('/api/focus-sessions/', 'sessions')
  const session = newSession({
    plan: { focusMinutes: 25, breakMinutes: 5, cycles: 1 },
    title: 'a'.repeat(10_001),
  })
  storeFinished({ pageId: 'p1', session: { ...session, focusMinutesLogged: 25 } })
  renderInWorkspace(<FinishedSessionSender />, { spaces })
  const create = await server.request('POST')
  expect(create.body['title']).toHaveLength(10_000)
  await create.answer()
  expect(finishedSessions()).toEqual([])
})

test('a session with only a break is recorded, but adds no time to its task', async () => {
  const server = heldServer('/api/focus-sessions/', 'sessions')
  storeSession('p1', nora.id, 0)
  renderInWorkspace(<FinishedSessionSender />, { spaces })
  await (await server.request('POST')).answer()
  expect(server.open()).toEqual([])
  expect(finishedSessions()).toEqual([])
})

test('a session of another account is not sent', async () => {
  const server = heldServer('/api/focus-sessions/', 'sessions')
  storeSession('another', 'u2')
  renderInWorkspace(<FinishedSessionSender />, { spaces })
  await settle()
  expect(server.open()).toEqual([])
  expect(finishedSessions()).toHaveLength(1)
})

test('a refused session is deleted from this device when the user discards it', async () => {
  const server = heldServer('/api/focus-sessions/', 'sessions')
  storeSession()
  renderInWorkspace(<FinishedSessionSender />, { spaces })
  await (await server.request('POST')).refuse(400)
  act(discardRefused)
  expect([questions(), finishedSessions()]).toEqual([[], []])
})

test('a session that gets no response is sent within a minute after the server is back', async () => {
  vi.useFakeTimers()
  const server = heldServer('/api/focus-sessions/', 'sessions')
  storeSession('p1', nora.id, 0)
  renderInWorkspace(<FinishedSessionSender />, { spaces })
  await settle()
  for (let second = 0; second < 120; second++) {
    for (const open of server.open()) await (await server.request(open.split(' ')[0] ?? '')).refuse(502)
    await act(() => vi.advanceTimersByTimeAsync(1000))
  }
  expect(finishedSessions()).toHaveLength(1)
  for (let second = 0; second < 60; second++) {
    await server.answerAll()
    await act(() => vi.advanceTimersByTimeAsync(1000))
  }
  expect([questions(), finishedSessions()]).toEqual([[], []])
})
