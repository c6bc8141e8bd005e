/*
 * Tests the capture routes over HTTP, on one server whose clock stands still, so that the default
 * `created_at` can be compared exactly. Each test gets a new account and thus starts without
 * captures.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { rowPrecondition } from '../../../shared/fingerprint.ts'
import type { App } from '../../context.ts'
import { signUp, testServer, type Person } from '../../testing.ts'
import type { SpaceResponse } from '../spaces/tree.ts'

let app: App
let send: Person['send']
beforeAll(async () => {
  app = await testServer({ clock: () => Date.parse('2026-03-10T08:00:00Z') })
})
afterAll(() => app.close())
beforeEach(async () => {
  send = (await signUp(app)).send
})

interface Capture {
  id: string
  body: string
}
const create = async (capture: object) => (await send<Capture>('POST', '/api/captures/', capture)).body
const list = async () => (await send<Capture[]>('GET', '/api/captures/')).body
const allSample = async () => (await send('GET', '/api/captures/sample-state/')).body

test('stores a capture as it was sent, and lists the newest first', async () => {
  const plain = await create({ body: 'first line\nsecond' })
  expect(plain).toEqual({
    id: expect.any(String) as string,
    title: '',
    body: 'first line\nsecond',
    pinned: false,
    triaged_to: null,
    triaged_to_name: null,
    is_sample: false,
    created_at: '2026-03-10T08:00:00.000Z',
  })
  // The given moment is kept to the millisecond. It lies before the clock's time, so this capture
  // is listed second although it was stored last, and being pinned does not move it up.
  const older = await create({ title: 'Old', pinned: true, created_at: '2025-12-31T23:59:59.123Z' })
  expect(await list()).toEqual([plain, older])
  expect(older).toMatchObject({ title: 'Old', pinned: true, created_at: '2025-12-31T23:59:59.123Z' })
})

test('a filed capture has the current name of its page, and is kept when the page is deleted', async () => {
  // A new account comes with spaces and pages; the first page is called “Tasks”, as expected
  // below.
  const page = (await send<SpaceResponse[]>('GET', '/api/spaces/')).body[0]?.pages[0]?.id ?? ''
  const { id } = await create({ body: 'call the plumber', pinned: true })
  // Only the page is sent, so the text and the pin must survive the change.
  const { body } = await send('PATCH', `/api/captures/${id}/`, { triaged_to: page })
  expect(body).toMatchObject({
    body: 'call the plumber',
    pinned: true,
    triaged_to: page,
    triaged_to_name: 'Tasks',
  })
  // The capture itself is not touched here. Its page name is looked up at each reading, so the new
  // name appears at once.
  await send('PATCH', `/api/pages/${page}/`, { name: 'House' })
  expect((await list())[0]).toMatchObject({ triaged_to_name: 'House' })
  await send('DELETE', `/api/pages/${page}/`)
  expect(await list()).toEqual([expect.objectContaining({ id, triaged_to: null, triaged_to_name: null })])
  await send('DELETE', `/api/captures/${id}/`)
  expect(await list()).toEqual([])
})

test('refuses a change to a text that has changed since', async () => {
  const { id, ...original } = await create({ title: 'Paper', body: 'grey' })
  // `base` is the state that the writer believes to be current. Its `body` goes into the query of
  // the request, for the server to compare with the stored text.
  const write = async (body: string, base: object) => {
    const path = `/api/captures/${id}/${rowPrecondition({ ...base }, { body }, ['body'])}`
    return (await send('PATCH', path, { body })).status
  }
  // The first write matches the stored “grey”. The second still builds on “grey” while the row
  // holds “grey, heavy”, hence 412. The third builds on the current text and passes, and its base
  // needs no field but the one it changes.
  expect(await write('grey, heavy', original)).toBe(200)
  expect(await write('grey!', original)).toBe(412)
  expect(await write('grey, heavy!', { body: 'grey, heavy' })).toBe(200)
})

test('reports whether all captures are examples', async () => {
  // An account without captures does not count as having examples only.
  expect(await allSample()).toEqual({ all_sample: false })
  await create({ body: 'an example', is_sample: true })
  expect(await allSample()).toEqual({ all_sample: true })
  // Now one of two captures is an example, which is no longer all of them.
  await create({ body: 'my own' })
  expect(await allSample()).toEqual({ all_sample: false })
})
