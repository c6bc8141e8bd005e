/*
 * Tests bulk changes to the tasks of a page, sent as changed rows plus a new order in runs of
 * indexes. Each test gets a new page with five tasks, and `rows` holds that page as the client
 * knows it. `change` derives the fingerprint from `rows`, so a test simulates an outdated client
 * by changing the page without reading it again. After a change that is accepted, `rows` has to be
 * refreshed before the next one.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { listFingerprint } from '../../shared/fingerprint.ts'
import type { Runs } from '../../shared/runs.ts'
import type { App } from '../context.ts'
import { signUp, testServer, type Person } from '../testing.ts'

type Row = Record<string, unknown> & { id: string }
type Sent = Record<string, unknown>

/**
 * The fields that the fingerprint covers. They are also sent in the query, since the server has to
 * compute it over the same ones.
 */
const FIELDS = ['title', 'notes', 'status']

let time = Date.parse('2026-03-10T10:00:00.000Z')
let app: App
let me: Person
/** A page with the tasks A to E. */
let pageId: string
/**
 * The page as the client last read it, which may differ from what the server has.
 */
let rows: Row[]

beforeAll(async () => {
  // Each reading of the clock is a second later than the one before, so times taken from it
  // differ. Deleted rows are looked up by their creation time when they are restored.
  app = await testServer({ clock: () => (time += 1000) })
  me = await signUp(app)
})
afterAll(() => app.close())
beforeEach(async () => {
  ;[pageId, rows] = await createPage(me)
})

async function createPage({ send }: Person): Promise<[string, Row[]]> {
  const spaces = await send<{ id: string }[]>('GET', '/api/spaces/')
  const page = { spaceId: spaces.body[0]?.id, typeId: 'tasks', name: 'Page' }
  const { id } = (await send<{ id: string }>('POST', '/api/pages/', page)).body
  // The requests are sent one after another, so that the tasks are stored in the order A to E.
  for (const title of ['A', 'B', 'C', 'D', 'E']) await send('POST', '/api/tasks/', { title, page: id })
  return [id, await list(id, send)]
}

const list = async (id = pageId, send = me.send) => (await send<Row[]>('GET', `/api/tasks/?page=${id}`)).body
const titles = async () => (await list()).map(({ title }) => title)

/** Sends a change as a client does that knows the page as `rows`. */
function change(tasks: readonly Sent[], order: Runs = [[0, rows.length]], turn = '') {
  // Expands the runs: [[3, 2], [0, 1]] becomes 3, 4 and 0. Indexes from `rows.length` on stand for
  // new rows and match nothing in the filter below.
  const staying = new Set(
    order.flatMap(([first, count]) => Array.from({ length: count }, (_, at) => first + at)),
  )
  // The server covers the ids of all rows, but the content only of those that are patched or
  // deleted. The same rows have to be chosen here, in list order, or the fingerprints differ and
  // the change is refused.
  const touched = rows.filter((row, index) => !staying.has(index) || tasks.some(({ id }) => id === row.id))
  const ids = rows.map(({ id }) => id)
  const query = `page=${pageId}&over=${listFingerprint(ids, touched, FIELDS)}&fields=${FIELDS.join()}`
  return me.send<{ tasks: Row[]; order: Runs }>(
    'PUT',
    `/api/tasks/bulk/?${query}${turn && `&turn=${turn}`}`,
    {
      tasks,
      order,
    },
  )
}
const idOf = (index: number) => rows[index]?.id ?? ''

test('changes, moves, deletes, restores and creates rows, and returns only those that are different', async () => {
  // `rows` is read before this deletion, so it still provides the id and creation time of A, which
  // are needed below.
  await me.send('DELETE', `/api/tasks/${idOf(0)}/`)
  const [deleted] = rows
  rows = await list()
  // B C D E become E, A (restored), B1, New, D.
  const sent = [
    { id: idOf(0), title: 'B1', actual_minutes: 90 },
    { title: 'A', created_at: deleted?.['created_at'] },
    { title: 'New' },
  ]
  // Four rows are stored, so index 4 is the restored A and 5 is New. The runs stand for E and A,
  // then B1, then New, then D. Index 1 is missing, which deletes C.
  const order: Runs = [[3, 2], [0, 1], [5, 1], [2, 1]] // prettier-ignore
  const { status, body } = await change(sent, order, 'undo')
  expect(status).toBe(200)
  const after = await list()
  expect(after.map(({ title }) => title)).toEqual(['E', 'A', 'B1', 'New', 'D'])
  // A has its old id again, because the server finds the deleted row by the `created_at` that was
  // sent.
  expect(after.map(({ id }) => id)).toEqual([idOf(3), deleted?.id, idOf(0), expect.any(String), idOf(2)])
  // Only the server writes logged time.
  expect(after[2]).toMatchObject({ actual_minutes: 0 })
  // The response counts like the request: stored rows keep 0 to 3, and the others get 4 and 5 in
  // the order in which they appear.
  expect(body.order).toEqual(order)
  // These are A, B1 and New. E and D have the same content as before, so only the order mentions
  // them. Sets are compared without regard to sequence.
  expect(new Set(body.tasks)).toEqual(new Set(after.slice(1, 4)))
})

test('the order survives many changes', async () => {
  const expected = ['A', 'B', 'C', 'D', 'E']
  // Each pair is the old and the new index of a row. The server keeps stored positions where it
  // can: with positions 0 to 4, moving the last row to the front gives it -1 and leaves the other
  // four alone.
  const moves = [[0, 4], [4, 0], [1, 3], [3, 1], [0, 2], [2, 4]] as const // prettier-ignore
  for (const [from, to] of moves) {
    // Each move starts from the order that the previous one left, so the old list would be
    // refused.
    rows = await list()
    const indexes = rows.map((_, index) => index)
    // The inner splice runs first, so `to` counts in the shortened list. Moving 0 to 4 gives 1, 2,
    // 3, 4, 0.
    indexes.splice(to, 0, ...indexes.splice(from, 1))
    expected.splice(to, 0, ...expected.splice(from, 1))
    const order: Runs = indexes.map((index) => [index, 1])
    expect((await change([], order)).status).toBe(200)
    expect(await titles()).toEqual(expected)
  }
})

describe('a change is refused as a whole', () => {
  test.each<[string, () => Promise<unknown>]>([
    ['has changed the same row', () => me.send('PATCH', `/api/tasks/${idOf(1)}/`, { notes: 'Theirs' })],
    [
      'has changed a row that it deletes',
      () => me.send('PATCH', `/api/tasks/${idOf(4)}/`, { notes: 'Theirs' }),
    ],
    ['has added a row', () => me.send('POST', '/api/tasks/', { title: 'Theirs', page: pageId })],
    ['has deleted a row', () => me.send('DELETE', `/api/tasks/${idOf(0)}/`)],
    ['has changed the order', () => change([], [[1, 4], [0, 1]])], // prettier-ignore
  ])('if somebody else %s', async (_, write) => {
    // `rows` is not read again after this, so the change below is based on an outdated list.
    await write()
    // Read after the other write, so that the comparison at the end shows whether any part of the
    // refused change was applied.
    const before = await list()
    // Patches B, deletes E by leaving out index 4, and adds New as index 5. The cases above
    // interfere with the patched row, the deleted row or the list itself.
    expect((await change([{ id: idOf(1), title: 'B1' }, { title: 'New' }], [[0, 4], [5, 1]])).status).toBe(412) // prettier-ignore
    expect(await list()).toEqual(before)
  })

  test.each<[string, Sent[], Runs]>([
    ['is too long', [], [[0, 6]]],
    ['names a row twice', [], [[0, 5], [0, 1]]], // prettier-ignore
    ['names far too many rows', [], [[0, 9e15]]],
    ['leaves out a new row', [{ title: 'New' }], [[0, 5]]],
  ])('if the order %s', async (_, tasks, order) => {
    // `change` is not used here, as it would expand the runs itself, even the one with 9e15 rows.
    // The fingerprint is correct, so only the order can be the reason for the refusal.
    const ids = rows.map(({ id }) => id)
    const query = `page=${pageId}&over=${listFingerprint(ids, [], FIELDS)}&fields=${FIELDS.join()}`
    expect((await me.send('PUT', `/api/tasks/bulk/?${query}`, { tasks, order })).status).toBe(412)
    expect(await titles()).toEqual(['A', 'B', 'C', 'D', 'E'])
  })
})

test('a change is accepted although somebody else has changed another row', async () => {
  // The change below touches only B, so the fingerprint covers A by its id and not by its notes.
  await me.send('PATCH', `/api/tasks/${idOf(0)}/`, { notes: 'Theirs' })
  const { status, body } = await change([{ id: idOf(1), title: 'B1' }])
  expect(status).toBe(200)
  // The response contains only what this change wrote, so the client does not learn of the new
  // notes of A from it.
  expect(body.tasks.map(({ title }) => title)).toEqual(['B1'])
  expect(await list()).toMatchObject([{ title: 'A', notes: 'Theirs' }, { title: 'B1' }, {}, {}, {}])
})

test('a change that names thousands of fields is refused, since it would take long to compare them', async () => {
  // Gives 3000 short and distinct names, from '0' to '2bb'.
  const fields = Array.from({ length: 3000 }, (_, index) => index.toString(36)).join()
  const query = `page=${pageId}&over=x&fields=${fields}`
  // 400 instead of 412 shows that the request is refused before the fingerprint is compared, which
  // 'x' would not match.
  expect((await me.send('PUT', `/api/tasks/bulk/?${query}`, { tasks: [], order: [] })).status).toBe(400)
})

test('a change without an order is not taken for a whole list', async () => {
  // The same route also accepts a whole list, as the last test uses it. Taken for one, this
  // request would leave a single row on the page.
  const { status } = await me.send('PUT', `/api/tasks/bulk/?page=${pageId}`, { tasks: [{ id: idOf(0) }] })
  expect([status, await titles()]).toEqual([400, ['A', 'B', 'C', 'D', 'E']])
})

test('rows of other pages and accounts can be neither read nor changed', async () => {
  const stranger = await signUp(app)
  const [theirPage, theirs] = await createPage(stranger)
  const [otherPage, others] = await createPage(me)
  // The second page belongs to the same account, so this also checks that an id has to be on the
  // page that is changed.
  for (const { id } of [...theirs, ...others]) {
    const { status, body } = await change([{ id, title: 'Taken' }])
    // The refusal must not repeat the id either.
    expect([status, JSON.stringify(body)]).toEqual([412, expect.not.stringContaining(id)])
  }
  // This is the fingerprint of an empty list. The answer is 404 and not a conflict, so the page is
  // treated as one that does not exist.
  const query = `page=${theirPage}&over=${listFingerprint([], [], [])}&fields=`
  expect((await me.send('PUT', `/api/tasks/bulk/?${query}`, { tasks: [], order: [] })).status).toBe(404)
  expect(await list(theirPage, stranger.send)).toEqual(theirs)
  expect(await list(otherPage)).toEqual(others)
})

test('undoing a tick reopens the goal, and deleting the next task also returns the one before it', async () => {
  const spaces = await me.send<{ pages: { id: string; typeId: string }[] }[]>('GET', '/api/spaces/')
  const goalPage = spaces.body.flatMap(({ pages }) => pages).find(({ typeId }) => typeId === 'goals')?.id
  const { id: goal } = (await me.send<Row>('POST', '/api/goals/', { title: 'Goal', page: goalPage })).body
  const goalStatus = async () =>
    (await me.send<Row[]>('GET', `/api/goals/?page=${goalPage}`)).body.find(({ id }) => id === goal)?.[
      'status'
    ]
  const before = await goalStatus()
  // With a recurrence, ticking the task creates its next repetition, here the sixth row. The task
  // also belongs to the goal, which is done along with it.
  const repeats = { goal, recurrence: { every: 'day' }, due_date: '2026-03-10' }
  await me.send('PATCH', `/api/tasks/${idOf(0)}/`, repeats)
  await me.send('PATCH', `/api/tasks/${idOf(0)}/`, { status: 'done' })
  rows = await list()
  expect([rows.length, rows[0]?.['next_task'], await goalStatus()]).toEqual([6, idOf(5), 'done'])

  // Leaves out index 5, which deletes the repetition. The first task was not sent, but is returned
  // because its `next_task` is null now.
  const { body } = await change([], [[0, 5]], 'undo')
  expect(body.tasks).toMatchObject([{ id: idOf(0), next_task: null }])
  // The page has five rows again, so the fingerprint of the six known before would not match.
  rows = await list()
  // Without an order, `change` keeps all rows in their places.
  await change([{ id: idOf(0), status: 'todo' }], undefined, 'undo')
  expect(await goalStatus()).toBe(before)
})

test('a row moves on a page that has more rows than one request may add', async () => {
  const many = Array.from({ length: 50_000 }, () => ({}))
  await me.send('PUT', `/api/tasks/bulk/?page=${pageId}`, { tasks: many })
  // Added in a request of its own, which brings the page to 50,001 rows.
  const last = (await me.send<Row>('POST', '/api/tasks/', { title: 'Last', page: pageId })).body
  rows = await list()
  // Index 50,000 is the last row, which goes to the front. The number of rows is checked only when
  // a change adds some, so a mere move is accepted on a page of this size.
  expect((await change([], [[50_000, 1], [0, 50_000]])).status).toBe(200) // prettier-ignore
  expect((await list())[0]).toEqual(last)
})
