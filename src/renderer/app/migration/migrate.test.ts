import { beforeEach, describe, expect, test, vi } from 'vitest'
import { readText } from '@/lib/storage'
import { workspace } from '@/workspace/spaces/api'
import {
  contents,
  newAccount,
  serve,
  type Account,
  type Trouble,
} from '../../../../test/renderer/accountServer'
import { aPage, aSpace } from '../../../../test/renderer/render'
import { fillStorage } from '../../../../test/renderer/storage'
import { needsMigration } from './local'
import { migrateLocalWorkspace } from './migrate'

const onProgress = vi.fn()
const migrate = () => migrateLocalWorkspace({ workspace, onProgress })

const LOCAL = [
  aSpace(
    'home',
    'Home',
    [
      aPage('tasks', 'tasks', { name: 'To do', favorite: true, locked: true, icon: { id: 'lucide:Home' } }),
      aPage('board', 'dashboard', { name: 'Board' }),
      aPage('shelf', 'bookshelf', { name: 'Shelf', banner: { type: 'image', posY: 0.2 } }),
    ],
    { favorite: true, isDefault: true },
  ),
  aSpace('work', 'Work'),
]
const CAPTURES = [
  { id: 'c-2', title: '', body: 'Later', createdAt: '2026-03-02T08:00:00.000Z' },
  { id: 'c-1', title: 'First', body: 'Earlier', createdAt: '2026-03-01T08:00:00.000Z', pinned: true },
]

let account: Account
let server: ReturnType<typeof serve>

beforeEach(() => {
  localStorage.setItem('nuvra:spaces', JSON.stringify(LOCAL))
  localStorage.setItem('nuvra:mock:quick-capture', JSON.stringify(CAPTURES))
  localStorage.setItem('nuvra:tasks-settings:tasks', '{"sort":"due"}')
  localStorage.setItem('nuvra:tasks-settings:board', 'not JSON')
  localStorage.setItem('nuvra:dashboard-settings:board', '{"widgets":[{"kind":"tasks","pageId":"tasks"}]}')
  localStorage.setItem('nuvra:banner-img:shelf', 'data:picture')
  localStorage.setItem('nuvra:recents', '["shelf","gone"]')
  account = newAccount()
  server = serve(account)
  onProgress.mockClear()
})

const idOf = (name: string) =>
  account.spaces.flatMap(({ pages }) => pages).find((page) => page.name === name)?.id ?? ''

test('the whole workspace arrives, and what this machine keeps goes by the new ids', async () => {
  expect(needsMigration()).toBe(true)
  const result = await migrate()
  expect(needsMigration()).toBe(false)

  const { spaces, captures } = contents(account)
  expect(spaces).toMatchObject([
    {
      name: 'Home',
      favorite: true,
      pages: [
        {
          name: 'To do',
          typeId: 'tasks',
          favorite: true,
          locked: true,
          settings: { tasks: { sort: 'due' } },
        },
        {
          name: 'Board',
          rows: [],
          settings: { dashboard: { widgets: [{ kind: 'tasks', pageId: 'To do' }] } },
        },
        { name: 'Shelf', banner: { type: 'image', posY: 0.2 } },
      ],
    },
    { name: 'Work', pages: [] },
  ])
  const rows = spaces.flatMap(({ pages }) => pages.flatMap((page) => page.rows))
  expect(rows.length).toBeGreaterThan(5)
  expect(rows.every(([, isSample]) => isSample === false)).toBe(true)
  expect(captures).toMatchObject([
    { body: 'Earlier', pinned: true, is_sample: false, triaged_to: null },
    { body: 'Later' },
  ])
  expect(result).toEqual({ spaces: 2, pages: 3, rows: rows.length + 2 })
  expect(onProgress.mock.calls.map(([{ label, done, total }]) => `${label} ${done}/${total}`)).toEqual([
    'Space “Home” 1/8',
    'Space “Work” 2/8',
    ...['Page “To do” 3/8', 'Page “Board” 4/8', 'Page “Shelf” 5/8'],
    ...['Rows on “To do” 6/8', 'Rows on “Board” 7/8', 'Rows on “Shelf” 8/8'],
  ])

  expect(readText(`nuvra:banner-img:${idOf('Shelf')}`)).toBe('data:picture')
  expect(readText(`nuvra:tasks-settings:${idOf('Board')}`)).toBe('not JSON')
  expect(readText('nuvra:recents')).toBe(JSON.stringify([idOf('Shelf')]))
  expect(readText('nuvra:spaces')).toBe(JSON.stringify(LOCAL))
})

test.each<Trouble>(['refused', 'lost'])(
  'any one request that is %s leaves nothing out and nothing twice',
  async (kind) => {
    await migrate()
    const [expected, count] = [contents(account), server.requests.length]
    const stored = Object.entries(localStorage) as [string, string][]

    for (let number = 1; number <= count; number++) {
      localStorage.clear()
      for (const [key, value] of stored) {
        if (!/server-|migrat/.test(key)) localStorage.setItem(key, value)
      }
      account = newAccount()
      server = serve(account)
      server.disturb((_, at) => (at === number ? kind : undefined))
      const first = await migrate().catch((error: unknown) => error)
      const request = server.requests[number - 1] ?? ''
      // Only the look at the starting space may fail without harm.
      if (!/seed-/.test(request) || request.startsWith('DELETE')) expect(first, request).toBeInstanceOf(Error)
      server.disturb(() => undefined)
      await migrate()
      expect(contents(account), request).toEqual(expected)
    }
  },
)

/** Ends the attempt at the first request that begins like this. */
async function breakAt(request: string) {
  server.disturb((asked) => (asked.startsWith(request) ? 'refused' : undefined))
  await expect(migrate()).rejects.toMatchObject({ status: 500 })
  server.disturb(() => undefined)
}

describe('after an interrupted attempt', () => {
  test('what was written meanwhile on a half-made page stays', async () => {
    await breakAt('PUT /api/tasks/')
    account.rows[idOf('To do')] = [
      { id: 'a', title: 'Mine', is_sample: false },
      { id: 'b', title: 'Example', is_sample: true },
    ]
    await migrate()
    expect(account.rows[idOf('To do')]?.map(({ title }) => title)).toEqual(['Mine', 'Example'])
  })

  test('pages that are complete are left alone', async () => {
    await breakAt('POST /api/captures/')
    await migrate()
    expect(server.requests.filter((request) => /^(PUT|POST \/api\/(spaces|pages))/.test(request))).toEqual([])
    expect(server.requests).not.toContain(`PATCH /api/pages/${idOf('To do')}/`)
  })

  test('another account gets the whole workspace', async () => {
    await breakAt('PATCH /api/pages/')
    const before = contents(account)
    const other = newAccount()
    server = serve(other)
    await migrate()
    expect(contents(other).spaces.map(({ name, pages }) => [name, pages.length])).toEqual([
      ['Home', 3],
      ['Work', 0],
    ])
    expect(contents(account)).toEqual(before)
  })

  test('what was deleted elsewhere is made again', async () => {
    await breakAt('POST /api/captures/')
    const [, home] = account.spaces
    home?.pages.shift()
    await migrate()
    expect(home?.pages.map(({ name }) => name)).toEqual(['Board', 'Shelf', 'To do'])
    expect(account.rows[idOf('To do')]?.length).toBeGreaterThan(5)
  })
})

describe('without room on this machine', () => {
  test('nothing is made that could not be remembered', async () => {
    const before = contents(account)
    fillStorage()
    await expect(migrate()).rejects.toThrow('not enough local storage')
    expect(contents(account)).toEqual(before)
  })

  test('copied pictures give way to the note that the move is done', async () => {
    const kept = localStorage
    let room = true
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => kept.getItem(key),
      clear: () => kept.clear(),
      removeItem(key: string) {
        kept.removeItem(key)
        room = true
      },
      setItem(key: string, text: string) {
        if (!room) throw new Error('full')
        kept.setItem(key, text)
        if (key.startsWith('nuvra:banner-img:')) room = false
      },
    })
    await migrate()
    expect(needsMigration()).toBe(false)
    expect(kept.getItem('nuvra:banner-img:shelf')).toBe('data:picture')
    expect(kept.getItem(`nuvra:banner-img:${idOf('Shelf')}`)).toBeNull()
  })
})

const seed = () => account.spaces[0] ?? aSpace('', '')
test.each<[string, () => void]>([
  ['a row', () => account.rows['seed-tasks']?.push({ id: 'r1', title: 'Mine', is_sample: false })],
  ['a star', () => Object.assign(seed().pages[0] ?? {}, { favorite: true })],
  ['an answered question', () => Object.assign(seed().pages[0]?.settings ?? {}, { 'example-data': {} })],
  ['a colour of its own', () => Object.assign(seed().pages[0] ?? {}, { icon: { color: 'pink' } })],
  ['an icon', () => Object.assign(seed().pages[0] ?? {}, { icon: { id: 'lucide:Home', color: 'orange' } })],
  ['a name', () => Object.assign(seed().pages[0] ?? {}, { name: 'Groceries' })],
  ['a page of a later version', () => seed().pages.push(aPage('x', 'holograms', { name: 'Holograms' }))],
  [
    'rows that cannot be read',
    () => server.disturb((request) => (/seed-/.test(request) ? 'refused' : undefined)),
  ],
  ['not the default mark', () => Object.assign(seed(), { isDefault: false })],
])('the starting space stays when it has %s', async (_, touch) => {
  touch()
  await migrate()
  expect(account.spaces.map(({ name }) => name)).toEqual(['Personal', 'Home', 'Work'])
})

test('the starting space of an account from before pages had colours goes as well', async () => {
  for (const page of seed().pages) page.icon = null
  await migrate()
  expect(account.spaces.map(({ name }) => name)).toEqual(['Home', 'Work'])
})

test.each([
  ['nothing', null],
  ['no list', '{"a":1}'],
  ['an empty list', '[]'],
  ['broken text', '[{'],
])('%s kept on this machine needs no move', (_, stored) => {
  if (stored === null) localStorage.removeItem('nuvra:spaces')
  else localStorage.setItem('nuvra:spaces', stored)
  expect(needsMigration()).toBe(false)
})
