/*
 * Tests the space routes through requests to one server that all tests here share. Each test signs
 * up an account of its own, so it starts with the single space 'Personal' and sees nothing that
 * other tests have created. The small helpers send the requests and reduce the answers to bodies
 * or names.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { FIRST_PAGES } from '../../../../samples/pages.ts'
import type { App } from '../../context.ts'
import { signUp, testServer, type Person } from '../../testing.ts'
import type { SpaceResponse } from './tree.ts'

let app: App
let send: Person['send']
beforeAll(async () => {
  app = await testServer()
})
afterAll(() => app.close())
beforeEach(async () => {
  send = (await signUp(app)).send
})

/**
 * The helpers read `send` when they are called, so they act for the account of the running test.
 */
const list = async () => (await send<SpaceResponse[]>('GET', '/api/spaces/')).body
const names = async () => (await list()).map((space) => space.name)
const create = async (name?: string) =>
  (await send<SpaceResponse>('POST', '/api/spaces/', name === undefined ? {} : { name })).body

test('a new account has one space with a page of each type', async () => {
  const [personal, ...others] = await list()
  expect(others).toEqual([])
  expect(personal).toMatchObject({ name: 'Personal', isDefault: true, favorite: false })
  expect(personal?.pages.map(({ typeId, name }) => [typeId, name])).toEqual(
    FIRST_PAGES.map(({ typeId, name }) => [typeId, name]),
  )
  expect(personal?.pages[0]).toEqual({
    id: expect.any(String) as string,
    typeId: 'tasks',
    name: 'Tasks',
    settings: {},
    favorite: false,
    locked: false,
    banner: null,
    icon: { color: 'orange' },
  })
  // There are ten colours, and each is used once before one is repeated.
  const colors = personal?.pages.slice(0, 10).map(({ icon }) => JSON.stringify(icon))
  // The icons are compared as JSON because a Set tells objects apart by identity, and would count
  // ten even if the colours were equal.
  expect(new Set(colors).size).toBe(10)
})

test('a space without a name gets a default name', async () => {
  expect(await create('')).toEqual({
    id: expect.any(String) as string,
    name: 'New space',
    favorite: false,
    isDefault: false,
    pages: [],
  })
  // This sends a body without a name, which is another case than the empty text above. Both get
  // the default name, which may occur twice.
  await create()
  await create('  Garden ')
  expect(await names()).toEqual(['Personal', 'New space', 'New space', '  Garden '])
})

test('creates one space when a request is repeated', async () => {
  const make = () => send<SpaceResponse>('POST', '/api/spaces/?key=a', { name: 'Garden' })
  const { id } = (await make()).body
  expect((await make()).body.id).toBe(id)
  expect(await names()).toEqual(['Personal', 'Garden'])
  await send('DELETE', `/api/spaces/${id}/`)
  // The key still belongs to the deleted space, so the repeated request does not create another
  // one.
  expect((await make()).status).toBe(410)
})

test('changes only the fields that a patch contains', async () => {
  const { id } = await create('Work')
  await send('PATCH', `/api/spaces/${id}/`, { favorite: true })
  const { body } = await send('PATCH', `/api/spaces/${id}/`, { name: 'Studio' })
  expect(body).toMatchObject({ id, name: 'Studio', favorite: true })
  // A blank name is accepted when a space is created, but not in a patch.
  expect((await send('PATCH', `/api/spaces/${id}/`, { name: ' ' })).status).toBe(400)
  expect(await names()).toEqual(['Personal', 'Studio'])
})

test('puts the given spaces first and keeps the order of the others', async () => {
  // The order is now Personal, a, b, c, d. Only b and d are needed by id.
  const [, b, , d] = [await create('a'), await create('b'), await create('c'), await create('d')]
  // The unknown id is skipped and the second `d.id` has no effect. So d and b come first, then
  // Personal, a and c in their old order.
  await send('POST', '/api/spaces/reorder/', { ids: [d.id, 'unknown', b.id, d.id] })
  expect(await names()).toEqual(['d', 'b', 'Personal', 'a', 'c'])
  // A space that is created after a reorder still has to come last.
  await create('e')
  expect((await names()).at(-1)).toBe('e')
})

test('changes the order of pages in one space only', async () => {
  const [space] = await list()
  const ids = space?.pages.map((page) => page.id) ?? []
  // Only two pages are named. The others, 0, 1, 3 and from 5 on, have to follow in their old
  // order.
  await send('POST', `/api/spaces/${space?.id}/reorder-pages/`, { ids: [ids[4], ids[2]] })
  const order = (await list())[0]?.pages.map((page) => page.id)
  expect(order).toEqual([ids[4], ids[2], ids[0], ids[1], ids[3], ...ids.slice(5)])
})

test('deleting a space deletes its pages, and the last space cannot be deleted', async () => {
  const [personal] = await list()
  // The id is kept now, since the tree no longer contains the page once its space is deleted.
  const page = personal?.pages[0]?.id ?? ''
  expect(await send('DELETE', `/api/spaces/${personal?.id}/`)).toEqual({
    status: 400,
    body: { detail: 'The last space cannot be deleted.' },
  })
  // The route deletes before it counts, so this checks that the refusal brings back the space with
  // all its pages.
  expect(await list()).toEqual([personal])

  await create('Work')
  // The same request succeeds now, because 'Work' remains.
  expect((await send('DELETE', `/api/spaces/${personal?.id}/`)).status).toBe(204)
  expect(await names()).toEqual(['Work'])
  expect((await send('PATCH', `/api/pages/${page}/`, { name: 'x' })).status).toBe(404)
})
