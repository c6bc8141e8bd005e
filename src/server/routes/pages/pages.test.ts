import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { App } from '../../context.ts'
import { settingsFingerprint } from '../../../shared/fingerprint.ts'
import { signUp, testServer, type Person } from '../../testing.ts'
import type { PageResponse, SpaceResponse } from '../spaces/tree.ts'

type Copy = PageResponse & { copied: { entries: boolean; settings: boolean } }

let app: App
let send: Person['send']
let spaceId: string
beforeAll(async () => {
  app = await testServer()
})
afterAll(() => app.close())
beforeEach(async () => {
  send = (await signUp(app)).send
  spaceId = (await send<SpaceResponse>('POST', '/api/spaces/', { name: 'Work' })).body.id
})

const spaces = async () => (await send<SpaceResponse[]>('GET', '/api/spaces/')).body
const pagesIn = async (id: string) => (await spaces()).find((space) => space.id === id)?.pages ?? []
const create = async (typeId: string, name?: string) =>
  (await send<PageResponse>('POST', '/api/pages/', { spaceId, typeId, ...(name !== undefined && { name }) }))
    .body
const change = (id: string, patch: object) => send<PageResponse>('PATCH', `/api/pages/${id}/`, patch)

test('stores a page of an unknown type, with all its properties as they were sent', async () => {
  const page = await create('mind-map', 'Ideas')
  const properties = {
    icon: { id: 'lucide:Sprout', color: null },
    banner: { type: 'image', posY: 0.25 },
    locked: true,
  }
  await change(page.id, properties)
  await change(page.id, { favorite: true })
  expect(await pagesIn(spaceId)).toEqual([{ ...page, ...properties, favorite: true }])
  await change(page.id, { icon: null, banner: null, locked: false })
  expect(await pagesIn(spaceId)).toEqual([{ ...page, favorite: true }])
  expect((await create('notes', '')).name).toBe('Untitled')
})

test('a page that moves to another space becomes the last one there', async () => {
  const [first, second] = [await create('tasks', 'first'), await create('tasks', 'second')]
  const personal = (await spaces())[0]
  await change(first.id, { spaceId: personal?.id, name: 'moved' })
  expect((await pagesIn(personal?.id ?? '')).at(-1)).toEqual({ ...first, name: 'moved' })
  // Moving a page to its own space does not change its position.
  await create('tasks', 'third')
  await change(second.id, { spaceId })
  expect((await pagesIn(spaceId)).map((page) => page.name)).toEqual(['second', 'third'])
})

test('replaces the settings that are sent and keeps the others', async () => {
  const { id } = await create('tasks', 'Tasks')
  const settings = (patch: object) => send<PageResponse>('PATCH', `/api/pages/${id}/settings/`, patch)
  await settings({
    tasks: { columns: ['due'], nested: { empty: {}, none: null, five: 5 } },
    'example-data': { answered: true },
  })
  await settings({ tasks: { widths: { due: 120.5 } } })
  expect((await pagesIn(spaceId))[0]?.settings).toEqual({
    tasks: { widths: { due: 120.5 } },
    'example-data': { answered: true },
  })
  await settings({ tasks: null, goals: null })
  expect((await pagesIn(spaceId))[0]?.settings).toEqual({ 'example-data': { answered: true } })
  expect((await settings({ tasks: 'all', goals: {} })).status).toBe(400)
  expect((await pagesIn(spaceId))[0]?.settings).toEqual({ 'example-data': { answered: true } })
})

test('a copy keeps the banner and the icon, is neither a favourite nor locked, and reports what was copied', async () => {
  const source = await create('tasks', 'Plan')
  await change(source.id, {
    icon: { id: 'lucide:Sprout' },
    banner: { type: 'gradient', id: 'moss' },
    favorite: true,
    locked: true,
  })
  await send('PATCH', `/api/pages/${source.id}/settings/`, { tasks: { columns: [] } })
  await send('POST', '/api/tasks/', { page: source.id, title: 'Water the plants' })
  const copy = async (options: object) =>
    (await send<Copy>('POST', `/api/pages/${source.id}/copy/`, options)).body
  const titles = async (id: string) =>
    (await send<{ title: string }[]>('GET', `/api/tasks/?page=${id}`)).body.map((task) => task.title)

  const whole = await copy({ spaceId, name: 'Plan B', entries: true, setup: true })
  expect(whole).toEqual({
    id: expect.any(String) as string,
    typeId: 'tasks',
    name: 'Plan B',
    settings: { tasks: { columns: [] } },
    favorite: false,
    locked: false,
    banner: { type: 'gradient', id: 'moss' },
    icon: { id: 'lucide:Sprout' },
    copied: { entries: true, settings: true },
  })
  expect(await titles(whole.id)).toEqual(['Water the plants'])

  const bare = await copy({ setup: false })
  expect(bare).toMatchObject({ name: 'Plan', settings: {}, copied: { entries: false, settings: false } })
  expect(await titles(bare.id)).toEqual([])
  expect((await pagesIn(spaceId)).map((page) => page.name)).toEqual(['Plan', 'Plan B', 'Plan'])
})

test('refuses a change to settings that have changed since', async () => {
  const { id } = await create('budget')
  const settings = (record: object | null, base: Record<string, object>) =>
    send<PageResponse>(
      'PATCH',
      `/api/pages/${id}/settings/?over=${settingsFingerprint(base, { budget: 0 })}`,
      {
        budget: record,
      },
    )
  const first = { view: 'table', limits: { food: 100 } }
  expect((await settings(first, {})).body.settings).toEqual({ budget: first })
  expect((await settings({ view: 'stats' }, {})).status).toBe(412)
  expect((await settings(null, { budget: { view: 'table' } })).status).toBe(412)
  expect((await pagesIn(spaceId))[0]?.settings).toEqual({ budget: first })
  expect((await settings(null, { budget: first, tasks: {} })).body.settings).toEqual({})
})

test('creates one page, or one copy, when a request is repeated', async () => {
  const make = () =>
    send<PageResponse>('POST', '/api/pages/?key=a', { spaceId, typeId: 'tasks', name: 'Plan' })
  const page = (await make()).body
  expect((await make()).body).toEqual(page)
  const copy = () => send<Copy>('POST', `/api/pages/${page.id}/copy/?key=a`, { name: 'Copy', entries: true })
  const copied = (await copy()).body
  expect(copied.copied).toEqual({ entries: true, settings: true })
  await send('DELETE', `/api/pages/${page.id}/`)
  expect((await copy()).body).toEqual(copied)
  expect((await make()).status).toBe(410)
  expect((await pagesIn(spaceId)).map(({ name }) => name)).toEqual(['Copy'])
})

test('does not report copied rows for a page type without rows', async () => {
  const { id } = await create('dashboard', 'Overview')
  const { body } = await send<Copy>('POST', `/api/pages/${id}/copy/`, { entries: true })
  expect(body.copied).toEqual({ entries: false, settings: true })
})
