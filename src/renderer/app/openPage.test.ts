/*
 * Checks which requests the first frame triggers and what is left of the session afterwards.
 * `start` fakes the stored tokens, the server and the remembered open page, then calls the
 * function under test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { API_BASE } from '@/lib/server/api'
import { clearSession, getAccessToken, loadSession } from '@/lib/server/session'
import { fetchFirstFrame } from './openPage'

let requests: string[]

function start(tokens: object | null, status = 200) {
  vi.stubGlobal('nuvra', {
    auth: {
      get: () => Promise.resolve(tokens && JSON.stringify(tokens)),
      clear: () => Promise.resolve(true),
    },
  })
  vi.stubGlobal('fetch', (address: string) => {
    requests.push(address.slice(API_BASE.length))
    // With status 200 no response ever arrives, so a request that waited for another one would
    // never be recorded. Other statuses answer at once.
    return status === 200 ? new Promise(() => undefined) : Promise.resolve(new Response('{}', { status }))
  })
  localStorage.setItem('nuvra:open-page', '{"id":"p1","typeId":"tasks"}')
  return fetchFirstFrame()
}

beforeEach(() => {
  requests = []
})
afterEach(() => clearSession())

test('requests everything that the first frame shows before any response has arrived', async () => {
  await start({ access: 'a', refresh: 'r' })
  expect(requests.sort()).toEqual(['/api/auth/me/', '/api/spaces/', '/api/tasks/?page=p1'])
  expect(await loadSession()).toMatchObject({ access: 'a' })
})

test('requests nothing for a signed-out user', async () => {
  await start(null)
  expect(requests).toEqual([])
  expect(await loadSession()).toBeNull()
})

test('a session that the server rejects at once does not count', async () => {
  await start({ access: 'a', refresh: 'r' }, 401)
  // `start` returns without waiting for the responses, so the rejection may take effect later.
  await vi.waitFor(() => expect(getAccessToken()).toBeNull())
  expect(await loadSession()).toBeNull()
})
