import { expect, test, vi } from 'vitest'
import type { Database } from './store/database.ts'
import { signUp, testServer } from './testing.ts'

const opened = vi.hoisted((): { db?: Database } => ({}))
vi.mock(import('./store/database.ts'), async (original) => {
  const { openDatabase } = await original()
  return { openDatabase: (...args) => (opened.db = openDatabase(...args)) }
})

test('reports a full disk, and signed-in users can still read their data', async () => {
  let time = Date.parse('2026-03-10T08:00:00Z')
  const app = await testServer({ clock: () => time })
  const { send, refresh } = await signUp(app)
  opened.db?.pragma('max_page_count = 1')
  expect(await send('POST', '/api/captures/', { body: 'x'.repeat(100_000) })).toEqual({
    status: 507,
    body: { detail: 'There is no room left on the disk.' },
  })

  opened.db?.pragma('query_only = ON')
  time += 61 * 60_000
  expect((await send('GET', '/api/captures/')).status).toBe(401)
  const renewed = await app.inject({ method: 'POST', url: '/api/token/refresh/', payload: { refresh } })
  const authorization = `Bearer ${renewed.json<{ access: string }>().access}`
  expect((await app.inject({ url: '/api/captures/', headers: { authorization } })).json()).toEqual([])
  await app.close()
})
