/*
 * Checks that a client which names the long list it already has gets a short answer from which it
 * can rebuild the current one. `read` returns the status, body and ETag of a list, and the test
 * passes the ETag of an earlier read as `since`. The list is filled once, then a row is changed,
 * one deleted and one added before it is read again.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fromRuns, type Runs } from '../../shared/runs.ts'
import type { App } from '../context.ts'
import { signUp, testServer, type Person } from '../testing.ts'

type Row = Record<string, unknown> & { id: string }

let app: App
let me: Person
let pageId: string

beforeAll(async () => {
  app = await testServer()
  me = await signUp(app)
  const spaces = await me.send<{ id: string }[]>('GET', '/api/spaces/')
  const page = { spaceId: spaces.body[0]?.id, typeId: 'tasks', name: 'Page' }
  pageId = (await me.send<{ id: string }>('POST', '/api/pages/', page)).body.id
  // With 1000 characters of notes in each of 200 rows, the list is larger than 200,000 bytes.
  // `isLong` accepts lists from 100,000 bytes.
  const tasks = Array.from({ length: 200 }, (_, index) => ({ title: `${index}`, notes: 'x'.repeat(1000) }))
  await me.send('PUT', `/api/tasks/bulk/?page=${pageId}`, { tasks })
})
afterAll(() => app.close())

async function read(since?: string, headers = {}) {
  const url = `/api/tasks/?page=${pageId}${since ? `&since=${encodeURIComponent(since)}` : ''}`
  const response = await app.inject({
    url,
    headers: { authorization: `Bearer ${me.access}`, ...headers },
  })
  return { status: response.statusCode, body: response.body, etag: String(response.headers.etag) }
}

test('a client that knows a long list gets only what has changed since', async () => {
  const first = await read()
  const known = JSON.parse(first.body) as Row[]
  const [changed, deleted] = known
  await me.send('PATCH', `/api/tasks/${changed?.id ?? ''}/`, { title: 'Changed' })
  await me.send('DELETE', `/api/tasks/${deleted?.id ?? ''}/`)
  await me.send('POST', '/api/tasks/', { title: 'New', page: pageId })
  const whole = await read()
  const { etag } = first
  // The tag as it was given, marked as weak, and with a suffix inside the closing quote. Each form
  // has to name the same remembered list.
  for (const since of [etag, `W/${etag}`, etag.replace(/"$/, '-gzip"')]) {
    const { body, etag: now } = await read(since)
    expect(body.length).toBeLessThan(3000)
    const { tasks, order } = JSON.parse(body) as { tasks: Row[]; order: Runs }
    // Indexes count through the known rows first, then the sent ones: 0 to 199 are known, 200 is
    // the changed row and 201 the new one. The deleted row's index 1 does not occur in the order.
    const all = [...known, ...tasks]
    expect(fromRuns(order, all.length)?.map((index) => all[index])).toEqual(JSON.parse(whole.body))
    expect(now).toBe(whole.etag)
  }
  expect(await read(whole.etag, { 'if-none-match': whole.etag })).toMatchObject({ status: 304, body: '' })
  expect((await read('"of a list that the server has forgotten"')).body).toBe(whole.body)
})
