import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { API_BASE } from '@/lib/server/api'
import { clearSession, getAccessToken, loadSession } from '@/lib/server/session'
import { fetchFirstFrame } from './openPage'

let asked: string[]

function start(tokens: object | null, status = 200) {
  vi.stubGlobal('nuvra', {
    auth: {
      get: () => Promise.resolve(tokens && JSON.stringify(tokens)),
      clear: () => Promise.resolve(true),
    },
  })
  vi.stubGlobal('fetch', (address: string) => {
    asked.push(address.slice(API_BASE.length))
    return status === 200 ? new Promise(() => undefined) : Promise.resolve(new Response('{}', { status }))
  })
  localStorage.setItem('nuvra:open-page', '{"id":"p1","typeId":"tasks"}')
  return fetchFirstFrame()
}

beforeEach(() => {
  asked = []
})
afterEach(() => clearSession())

test('all that the first frame shows is asked for before any answer is there', async () => {
  await start({ access: 'a', refresh: 'r' })
  expect(asked.sort()).toEqual(['/api/auth/me/', '/api/spaces/', '/api/tasks/?page=p1'])
  expect(await loadSession()).toMatchObject({ access: 'a' })
})

test('nothing is asked for somebody who is signed out', async () => {
  await start(null)
  expect(asked).toEqual([])
  expect(await loadSession()).toBeNull()
})

test('a session that the server ends at once is none', async () => {
  await start({ access: 'a', refresh: 'r' }, 401)
  await vi.waitFor(() => expect(getAccessToken()).toBeNull())
  expect(await loadSession()).toBeNull()
})
