/*
 * Runs the migration against a simulated account server and compares what the account and local
 * storage contain afterwards. Before each test, local storage gets the same old workspace and the
 * account starts anew. The tests cover an undisturbed copy, attempts resumed after a failure at
 * any request, full local storage, and the conditions under which the initial space of the account
 * is deleted. `account` and `server` are shared variables that some tests replace, so helpers read
 * them at the time of the call.
 */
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

/**
 * Covers the special cases: a page with an icon and marks, a dashboard that will refer to another
 * page, a page with a picture, and a space without pages.
 */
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
/**
 * Stored with the newest first, to show that the copy sorts them.
 */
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
  // Cannot be parsed, so it must not reach the server as settings, but the text must survive under
  // the new id.
  localStorage.setItem('nuvra:tasks-settings:board', 'not JSON')
  localStorage.setItem('nuvra:dashboard-settings:board', '{"widgets":[{"kind":"tasks","pageId":"tasks"}]}')
  localStorage.setItem('nuvra:banner-img:shelf', 'data:picture')
  // `gone` belongs to no page and has to drop out of the list.
  localStorage.setItem('nuvra:recents', '["shelf","gone"]')
  account = newAccount()
  server = serve(account)
  onProgress.mockClear()
})

/**
 * Finds the id that the server gave a page. Needs names that occur once, and returns an empty
 * string if there is no such page.
 */
const idOf = (name: string) =>
  account.spaces.flatMap(({ pages }) => pages).find((page) => page.name === name)?.id ?? ''

test('copies the whole workspace, and stores local data again under the new ids', async () => {
  expect(needsMigration()).toBe(true)
  const result = await migrate()
  // The old spaces are still stored, so it is the mark alone that changes the answer.
  expect(needsMigration()).toBe(false)

  // `contents` shows references to pages by name, as in `pageId: 'To do'`. This makes accounts
  // comparable although their ids differ.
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
  // The setup stores no rows for the pages, so these come from the migration itself. They must
  // arrive as the user's own rows, not as samples.
  const rows = spaces.flatMap(({ pages }) => pages.flatMap((page) => page.rows))
  expect(rows.length).toBeGreaterThan(5)
  expect(rows.every(([, isSample]) => isSample === false)).toBe(true)
  expect(captures).toMatchObject([
    { body: 'Earlier', pinned: true, is_sample: false, triaged_to: null },
    { body: 'Later' },
  ])
  // The 2 stands for the captures, which count as rows.
  expect(result).toEqual({ spaces: 2, pages: 3, rows: rows.length + 2 })
  // The 8 steps are 2 spaces, 3 pages and the rows of these 3 pages. Captures are not reported.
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
  'copies everything exactly once, even if one request is %s',
  async (kind) => {
    await migrate()
    // An undisturbed run supplies both the expected contents and the number of requests to disturb
    // in turn.
    const [expected, count] = [contents(account), server.requests.length]
    const stored = Object.entries(localStorage) as [string, string][]

    for (let number = 1; number <= count; number++) {
      localStorage.clear()
      for (const [key, value] of stored) {
        // The entries were saved after a complete run. Without this filter the mark that the
        // migration is done would be restored too, and the run would not start from the beginning.
        if (!/server-|migrat/.test(key)) localStorage.setItem(key, value)
      }
      account = newAccount()
      server = serve(account)
      // Requests count from 1: for `number` 3 the third one is disturbed, which is `requests[2]`
      // below.
      server.disturb((_, at) => (at === number ? kind : undefined))
      // Turns a rejection into a value, so that the loop can examine it and go on.
      const first = await migrate().catch((error: unknown) => error)
      const request = server.requests[number - 1] ?? ''
      // Only reading the rows of the initial space may fail without an error.
      if (!/seed-/.test(request) || request.startsWith('DELETE')) expect(first, request).toBeInstanceOf(Error)
      server.disturb(() => undefined)
      // Continues with the same account and local storage. A space, page or row created twice
      // would show up in the comparison.
      await migrate()
      expect(contents(account), request).toEqual(expected)
    }
  },
)

/** Runs a migration that fails at the first request starting with this text. */
async function failAt(prefix: string) {
  server.disturb((request) => (request.startsWith(prefix) ? 'refused' : undefined))
  // The status belongs to the refused request, so a failure for another reason does not pass. The
  // server then works again for the attempt that follows.
  await expect(migrate()).rejects.toMatchObject({ status: 500 })
  server.disturb(() => undefined)
}

describe('after an interrupted attempt', () => {
  test('keeps rows that were added in the meantime to an incomplete page', async () => {
    // The page exists by now, but its rows were refused. The rows set below stand for what the
    // user did before trying again, and even the sample among them must stay.
    await failAt('PUT /api/tasks/')
    account.rows[idOf('To do')] = [
      { id: 'a', title: 'Mine', is_sample: false },
      { id: 'b', title: 'Example', is_sample: true },
    ]
    await migrate()
    expect(account.rows[idOf('To do')]?.map(({ title }) => title)).toEqual(['Mine', 'Example'])
  })

  test('does not change pages that are complete', async () => {
    // Captures come after the pages, so spaces, pages and rows are complete when this fails.
    await failAt('POST /api/captures/')
    await migrate()
    expect(server.requests.filter((request) => /^(PUT|POST \/api\/(spaces|pages))/.test(request))).toEqual([])
    expect(server.requests).not.toContain(`PATCH /api/pages/${idOf('To do')}/`)
  })

  test('copies the whole workspace again for another account', async () => {
    // The first attempt leaves ids of the first account in local storage. They mean nothing to the
    // second account, which must get everything, while the first must stay as it was.
    await failAt('PATCH /api/pages/')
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

  test('creates pages again that were deleted elsewhere', async () => {
    await failAt('POST /api/captures/')
    // Skips the initial space, which comes first and still exists because the attempt did not
    // finish.
    const [, home] = account.spaces
    home?.pages.shift()
    await migrate()
    // The page created again goes to the end, since the others keep their places.
    expect(home?.pages.map(({ name }) => name)).toEqual(['Board', 'Shelf', 'To do'])
    expect(account.rows[idOf('To do')]?.length).toBeGreaterThan(5)
  })
})

describe('when local storage is full', () => {
  test('creates nothing on the server whose id it could not store', async () => {
    const before = contents(account)
    fillStorage()
    // An id that cannot be stored would be unknown to the next attempt, which would then create
    // the same thing twice. So the migration has to fail before its first change to the account.
    await expect(migrate()).rejects.toThrow('not enough local storage')
    expect(contents(account)).toEqual(before)
  })

  test('deletes copied pictures to make room for the mark that the migration is done', async () => {
    const realStorage = localStorage
    let room = true
    // Counts as full once a picture has been written, and has room again as soon as any entry is
    // removed. The mark can therefore be stored only after a picture was deleted.
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => realStorage.getItem(key),
      clear: () => realStorage.clear(),
      removeItem(key: string) {
        realStorage.removeItem(key)
        room = true
      },
      setItem(key: string, text: string) {
        if (!room) throw new Error('full')
        realStorage.setItem(key, text)
        if (key.startsWith('nuvra:banner-img:')) room = false
      },
    })
    await migrate()
    expect(needsMigration()).toBe(false)
    // The original picture stays; it is the copy under the new id that gives way.
    expect(realStorage.getItem('nuvra:banner-img:shelf')).toBe('data:picture')
    expect(realStorage.getItem(`nuvra:banner-img:${idOf('Shelf')}`)).toBeNull()
  })
})

/**
 * Called inside the callbacks below, because `account` is replaced before each test. The empty
 * space only satisfies the type.
 */
const seed = () => account.spaces[0] ?? aSpace('', '')
// Each case changes one thing about the initial space, or makes its rows unreadable. Any sign of
// use, and any doubt, must be enough to keep it.
test.each<[string, () => void]>([
  ['a row', () => account.rows['seed-tasks']?.push({ id: 'r1', title: 'Mine', is_sample: false })],
  ['a starred page', () => Object.assign(seed().pages[0] ?? {}, { favorite: true })],
  [
    'a stored choice about example data',
    () => Object.assign(seed().pages[0]?.settings ?? {}, { 'example-data': {} }),
  ],
  ['another icon colour', () => Object.assign(seed().pages[0] ?? {}, { icon: { color: 'pink' } })],
  [
    'a chosen icon',
    () => Object.assign(seed().pages[0] ?? {}, { icon: { id: 'lucide:Home', color: 'orange' } }),
  ],
  ['a renamed page', () => Object.assign(seed().pages[0] ?? {}, { name: 'Groceries' })],
  ['a page of an unknown type', () => seed().pages.push(aPage('x', 'holograms', { name: 'Holograms' }))],
  [
    'rows that cannot be read',
    () => server.disturb((request) => (/seed-/.test(request) ? 'refused' : undefined)),
  ],
  ['lost its mark as the default space', () => Object.assign(seed(), { isDefault: false })],
])('keeps the initial space if it has %s', async (_, touch) => {
  touch()
  await migrate()
  // `Personal` is the initial space. It stays in front of the copied ones.
  expect(account.spaces.map(({ name }) => name)).toEqual(['Personal', 'Home', 'Work'])
})

test('also deletes the initial space of an old account, whose pages have no colours', async () => {
  // A missing icon must not count as a change by the user, unlike the other colour in the cases
  // above.
  for (const page of seed().pages) page.icon = null
  await migrate()
  expect(account.spaces.map(({ name }) => name)).toEqual(['Home', 'Work'])
})

test.each([
  ['nothing', null],
  ['an object', '{"a":1}'],
  ['an empty list', '[]'],
  ['invalid JSON', '[{'],
])('needs no migration with %s in local storage', (_, stored) => {
  if (stored === null) localStorage.removeItem('nuvra:spaces')
  else localStorage.setItem('nuvra:spaces', stored)
  // None of these values yields a space: what is not a list is treated as an empty one.
  expect(needsMigration()).toBe(false)
})
