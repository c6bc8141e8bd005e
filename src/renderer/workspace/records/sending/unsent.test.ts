/*
 * These tests cover what happens to changes that the server has not confirmed when a window
 * closes, and to those it has refused. `heldServer` holds each request until a test answers,
 * refuses or handles it, so a test decides what the server has done and what the client has heard.
 * Most tests change rows through `page`, call `restart` and then `read` the list again, which
 * sends what was left behind. They then compare the rows of the server, the rows on screen, the
 * lists in `unsentLists` and the questions in `useRefused`. The modules and `localStorage` live on
 * between the steps of a test, so several tests discard their questions or dispatch `pageshow` at
 * the end.
 */
import { act, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { emptyEvent } from '@/features/calendar/model'
import { events } from '@/features/calendar/data'
import { emptyTask, type Task } from '@/features/tasks/model'
import { tasks } from '@/features/tasks/data'
import { randomId } from '@/lib/ids'
import { queryClient } from '@/lib/queryClient'
import { heldServer, settle } from '../../../../../test/renderer/heldServer'
import { aPage, aSpace } from '../../../../../test/renderer/render'
import { limitStorage } from '../../../../../test/renderer/storage'
import { spacesKey } from '../../spaces/operations'
import { createRecords } from '../records'
import type { RecordRow } from '../types'
import { wireForm } from '../wire/wireForm'
import { dropRefused, leaveRefused, retryRefused, useRefused } from './refused'
import { enterAccount, forget, hold, unsentLists } from './unsent'

/**
 * Shared by the helpers below, which read them at the moment of the call. A nested `beforeEach`
 * can therefore put another server in place, and `read`, `idOf` and `restart` use that one.
 */
let server: ReturnType<typeof heldServer>
let pageId: string
let page: ReturnType<typeof tasks.page>

beforeEach(async () => {
  server = heldServer('/api/tasks/', 'tasks')
  server.add('A', 'B', 'C')
  // A new id for each test keeps its cached rows and stored changes apart from those of the test
  // before, since `queryClient` is the same for all of them.
  pageId = randomId('page-')
  page = tasks.page(pageId)
  queryClient.setQueryData(spacesKey, [])
  await read()
})

async function read() {
  // With `staleTime: 0` the list is fetched even if it is cached. The promise is awaited only
  // after `answerAll`, because the query cannot settle while its request is held. The titles are
  // those the client shows, which may differ from the rows of the server.
  const rows = queryClient.query({ ...tasks.listQuery(pageId), staleTime: 0 })
  await server.answerAll()
  return (await rows).map(({ title }) => title)
}
/**
 * Finds a row by the title it has on the server now, so a renamed row needs its new title. Without
 * a match the id is an empty string, so a test has to look up an id before it removes the row.
 */
const idOf = (title: string) => server.rows().find((row) => row.title === title)?.id ?? ''

/** The window closes and opens again: nobody hears the answers to what was asked before. */
async function restart({ handled = false, isLeaving = false } = {}) {
  // `isLeaving` means that the test has already dispatched `pagehide` itself, to let something
  // happen between the closing and the end of the requests.
  if (!isLeaving) dispatchEvent(new Event('pagehide'))
  await settle()
  // The open requests are looked up again in each round, since a refusal may cause another
  // request. An entry such as `DELETE <id>/` starts with its method, which is what `request`
  // expects.
  while (server.open().length > 0) {
    const request = await server.request(server.open()[0]?.split(' ')[0] ?? '')
    // The server carries out the request, but the client hears only the 503 that follows. To the
    // client this looks the same as a request that was never carried out.
    if (handled) request.handle()
    await request.refuse(503)
  }
  dispatchEvent(new Event('pageshow'))
}

function edit() {
  // The changes build on each other: A becomes A1 and then A2 with notes, D is made and renamed to
  // D1 before the server has answered, and B is deleted. Once everything is sent, A2, C and D1
  // remain.
  const made = emptyTask({ title: 'D' })
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  page.update.mutate({ id: idOf('A'), patch: { title: 'A2', notes: 'x' } })
  page.create.mutate(made)
  page.update.mutate({ id: made.id, patch: { title: 'D1' } })
  page.delete.mutate(idOf('B'))
}

test('windows that go in the same moment keep what each of them could not send', async () => {
  // After the reset, the import creates a second instance of the module with its own state. Both
  // instances share `localStorage` and the events of the window, so they behave like two windows.
  vi.resetModules()
  const other = await import('./unsent')
  const change = (id: string) => ({
    id,
    list: JSON.stringify([id]),
    describe: () => 'words',
    about: () => ({ name: '', text: '' }),
  })
  hold(change('one'))
  other.hold(change('other'))
  // What a window writes reaches the others a moment later.
  const store = localStorage
  // While both windows close, neither can read what the other has written, but their writes reach
  // the real store. A window that wrote back everything it had read, plus its own change, would
  // erase the change of the other here.
  vi.stubGlobal('localStorage', {
    getItem: () => null,
    removeItem: () => undefined,
    setItem: (key: string, text: string) => store.setItem(key, text),
  })
  dispatchEvent(new Event('pagehide'))
  vi.stubGlobal('localStorage', store)
  dispatchEvent(new Event('pageshow'))
  expect(unsentLists()).toEqual([['one'], ['other']])
  forget('one')
  other.forget('other')
  expect(unsentLists()).toEqual([])
})

test('what the closing window could not send is sent at the next start', async () => {
  edit()
  await restart()
  // The server was asked but has done nothing, since `restart` refuses without handling. All the
  // changes belong to one page, so `unsentLists` names a single list.
  expect(server.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C'])
  expect(unsentLists()).toEqual([['tasks', pageId]])

  // The server may take longer to start than the window.
  const early = expect(page.read()).rejects.toThrow()
  // A start at which even the list cannot be read must not use up the changes. They are still
  // there for the second read, which succeeds. The expectation on `early` is set up before the
  // refusal, so that the rejection is already being handled when it happens.
  await (await server.request('GET')).refuse(503)
  await early
  expect(await read()).toEqual(['A2', 'C', 'D1'])
  expect(server.rows()).toMatchObject([{ title: 'A2', notes: 'x' }, { title: 'C' }, { title: 'D1' }])
  expect(unsentLists()).toEqual([])
})

test('what the server did without being heard is not done again', async () => {
  edit()
  // The requests that were open are carried out before they fail. Sending them again must not make
  // a second D, and the later changes must still find the row that was made unheard.
  await restart({ handled: true })
  expect(await read()).toEqual(['A2', 'C', 'D1'])
  expect(unsentLists()).toEqual([])
})

test.each([false, true])(
  'a new row that is deleted before it is answered stays away, made: %s',
  async (handled) => {
    const made = emptyTask()
    page.create.mutate(made)
    page.delete.mutate(made.id)
    await restart({ handled })
    expect(await read()).toEqual(['A', 'B', 'C'])
    // If the row was made unheard, the client has no answer that tells of it. The deletion must
    // reach it all the same, or the server would have four rows.
    expect(server.rows()).toHaveLength(3)
    expect(unsentLists()).toEqual([])
  },
)

test.each([
  ['is in trouble', { status: 500 }],
  ['has made the row unheard', { status: 500, handled: true }],
  ['answers as the window goes', { status: 200, isLeaving: true }],
  ['refuses the row', { status: 403 }],
])('what was typed into a new row while the server %s is there at the next start', async (_, how) => {
  // Each case names only what differs from the defaults. The row is typed into while its POST is
  // open, so the text is not part of the request that is being answered.
  const { status, handled, isLeaving } = { handled: false, isLeaving: false, ...how }
  const made = emptyTask()
  page.create.mutate(made)
  page.update.mutate({ id: made.id, patch: { title: 'Typed' } })
  const request = await server.request('POST')
  if (handled) request.handle()
  // The answer arrives after `pagehide`, so the window is already closing when it hears that the
  // row was made. `restart` is then told not to dispatch the event again.
  if (isLeaving) dispatchEvent(new Event('pagehide'))
  await (status === 200 ? request.answer() : request.refuse(status))
  await restart({ isLeaving })
  // The next start remembers nothing but what was left behind.
  vi.resetModules()
  // The session module is new as well, so the account has to be named again before the list is
  // read.
  await (await import('@/lib/server/session')).nameAccount('u1')
  const { tasks: next } = await import('@/features/tasks/data')
  void (await import('@/lib/queryClient')).queryClient.query(next.listQuery(pageId))
  await server.answerAll()
  // The row must be on screen before anything is sent again, also in the case where the server has
  // refused it and the user still has to decide. `retryRefused` comes from the new modules,
  // because the questions are in their state and not in that of the import at the top.
  expect(
    next
      .page(pageId)
      .rows()
      .map(({ title }) => title),
  ).toEqual(['A', 'B', 'C', 'Typed'])
  ;(await import('./refused')).retryRefused()
  await server.answerAll()
  expect(server.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C', 'Typed'])
})

test('what was changed elsewhere since stays as it is there, and words stand beside the others', async () => {
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1', notes: 'mine' } })
  page.delete.mutate(idOf('B'))
  await restart()
  // Both fields of A were also changed elsewhere. The title cannot hold both, so the one on the
  // server stays. The notes are joined: `theirs,` and `mine` become `theirs, mine`. B has new
  // notes that the deletion did not know of, so it is not deleted.
  Object.assign(server.rows()[0] ?? {}, { title: 'Elsewhere', notes: 'theirs,' })
  Object.assign(server.rows()[1] ?? {}, { notes: 'Important' })
  expect(await read()).toEqual(['Elsewhere', 'B', 'C'])
  expect(server.rows()[0]).toMatchObject({ notes: 'theirs, mine' })
})

test('a change goes with its row when somebody has deleted that since', async () => {
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  await restart()
  server.rows().shift()
  void page.read()
  await settle()
  // Only reads are answered. If the change to the deleted row were sent, its PATCH would stay
  // open, end the loop and show up in the expectation below.
  while (server.open()[0] === 'GET') await (await server.request('GET')).answer()
  expect([server.open(), unsentLists()]).toEqual([[], []])
})

describe.each([false, true])('a change to the whole list, done unheard: %s', (handled) => {
  // The title also serves as the id, so that the cases below can name rows directly, as in `['C',
  // 'A', 'B']`. The other fields are copied from a row of the server.
  const made = (title: string, created_at: string) => ({ ...server.rows()[0], id: title, title, created_at })
  beforeEach(async () => {
    // The rows have to be built before `server` is replaced, since `made` copies from the first
    // row of the old one. The dates follow the letters: B has index 1 in `ABC` and gets
    // `2026-03-02`.
    const rows = ['A', 'B', 'C'].map((title) => made(title, `2026-03-0${'ABC'.indexOf(title) + 1}T08:00:00Z`))
    server = heldServer('/api/tasks/', 'tasks')
    server.rows().push(...rows)
    await read()
  })

  test.each<[string, () => void, string[]]>([
    [
      'an undone deletion',
      () => {
        // An undo needs the list from both sides of the change, so the rows are kept before the
        // deletion and read again after it.
        const before = page.rows()
        page.delete.mutate('B')
        page.takeBack({ before, after: page.rows() })
      },
      ['A', 'B', 'C'],
    ],
    ['a new order', () => page.reorder.mutate(['C', 'A', 'B']), ['C', 'A', 'B']],
    [
      'a file',
      () =>
        page.rewrite.mutate({
          before: page.rows(),
          after: [emptyTask({ title: 'D' }), emptyTask({ title: 'E' })],
        }),
      ['D', 'E'],
    ],
    [
      'a file and what was written into its rows',
      () => {
        // The rows are made first because the update needs the id of the second one. It is sent
        // while the server may not know that row yet.
        const rows = ['D', 'E'].map((title) => emptyTask({ title }))
        page.rewrite.mutate({ before: page.rows(), after: rows })
        page.update.mutate({ id: rows[1]?.id ?? '', patch: { title: 'E1' } })
      },
      ['D', 'E1'],
    ],
  ])('is sent at the next start: %s', async (_, change, expected) => {
    change()
    // What comes before the PUT is answered, so that the PUT itself is open when the window closes
    // and is the request that is done unheard.
    if (handled) await server.answerUntil('PUT')
    await restart({ handled })
    expect(await read()).toEqual(expected)
    expect(server.rows().map(({ title }) => title)).toEqual(expected)
    expect(unsentLists()).toEqual([])
  })
})

test('a file that arrived unheard brings no row twice when somebody has deleted another one since', async () => {
  const createdAt = '2026-03-01T08:00:00Z'
  const rows = ['D', 'E', 'F'].map((title) => emptyTask({ title, createdAt }))
  page.rewrite.mutate({ before: page.rows(), after: rows })
  await server.answerUntil('PUT')
  await restart({ handled: true })
  // The list on the server now differs from the one that the PUT has left. Comparing whole lists
  // would not show that the file has arrived, and sending it again could add its rows a second
  // time.
  server.rows().shift()
  expect(await read()).toEqual(['D', 'E', 'F'])
})

test('rows that somebody has written into since stay when the page is cleared late', async () => {
  page.rewrite.mutate({ before: page.rows(), after: [] })
  await restart()
  // B is no longer the row that was cleared, so it stays, while A and C are deleted as intended.
  Object.assign(server.rows()[1] ?? {}, { notes: 'Important' })
  expect(await read()).toEqual(['B'])
})

test('of a change and a deletion that were both refused, both are made in the end', async () => {
  const questions = renderHook(() => useRefused()).result
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  await (await server.request('PATCH')).refuse()
  await server.answerAll()
  page.delete.mutate(idOf('A'))
  await (await server.request('DELETE')).refuse()
  await server.answerAll()
  expect(questions.current).toHaveLength(2)
  // The changes are sent in the order in which they were made. The other way round, the update
  // would find its row gone and fail again.
  act(retryRefused)
  await server.answerAll()
  expect(page.rows().map(({ title }) => title)).toEqual(['B', 'C'])
  expect(server.rows().map(({ title }) => title)).toEqual(['B', 'C'])
})

test('what somebody else has written since a change was refused stays when it is sent again', async () => {
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  page.delete.mutate(idOf('B'))
  await (await server.request('PATCH')).refuse()
  await (await server.request('DELETE')).refuse()
  await server.answerAll()
  // Both rows change between the refusal and the second attempt. The title A1 must not replace the
  // newer one, and B must not be deleted together with notes that the deletion has never seen.
  Object.assign(server.rows()[0] ?? {}, { title: 'Theirs' })
  Object.assign(server.rows()[1] ?? {}, { notes: 'Theirs' })
  act(retryRefused)
  await server.answerAll()
  expect(server.rows().map(({ title }) => title)).toEqual(['Theirs', 'B', 'C'])
})

test.each([
  ['somebody has deleted its row', [404]],
  ['somebody has written into its row and deleted it', [412, 404]],
  ['it is too long', [400]],
])(
  'what was typed can be copied but not sent again, also after signing in again, when %s',
  async (_, answers) => {
    const questions = renderHook(() => useRefused()).result
    // The second value is the function that sends the change again. It is undefined when only
    // copying or discarding is left.
    const asked = () => questions.current.map(({ kept, again }) => [kept?.about(), again])
    page.update.mutate({ id: idOf('A'), patch: { notes: 'Long' } })
    // The row is missing on the server only in the cases that answer 404. With 412 and 404 the
    // client sends the PATCH twice, and the second answer settles that the row is gone.
    if (answers.includes(404)) server.rows().shift()
    for (const status of answers) {
      await server.answerUntil('PATCH')
      await (await server.request('PATCH')).refuse(status)
    }
    await server.answerAll()
    expect(asked()).toEqual([[{ name: '“A”', text: 'Long' }, undefined]])

    // Signing out empties the list of questions, but not the storage. After signing in, the
    // question comes back with the same text and still cannot be sent again.
    act(leaveRefused)
    enterAccount()
    await read()
    expect(asked()).toEqual([[{ name: '“A”', text: 'Long' }, undefined]])
  },
)

test.each([
  ['is given back when somebody has deleted the row since', false, 1],
  ['goes with a row that was deleted here', true, 0],
])('what was written before the window closed %s', async (_, isOwn, asked) => {
  page.update.mutate({ id: idOf('A'), patch: { notes: 'Long' } })
  if (isOwn) page.delete.mutate(idOf('A'))
  await restart()
  server.rows().shift()
  void page.read()
  await settle()
  while (server.open().length > 0) {
    const request = await server.request(server.open()[0]?.split(' ')[0] ?? '')
    // The row is gone on the server in both cases, so whatever is not a read gets a 404. Only the
    // deletion made here decides whether the user is asked about the text.
    await (request.method === 'GET' ? request.answer() : request.refuse(404))
  }
  const questions = renderHook(() => useRefused()).result.current
  expect(questions.map(({ kept }) => kept?.about().text)).toEqual(asked ? ['Long'] : [])
  // The questions are kept in the module, so one that stayed would also appear in the tests that
  // follow.
  act(dropRefused)
})

test('whoever deletes a row is not asked any more about what was refused of it', async () => {
  const questions = renderHook(() => useRefused()).result
  for (const title of ['A', 'B']) {
    page.update.mutate({ id: idOf(title), patch: { notes: 'Long' } })
    await (await server.request('PATCH')).refuse()
    await server.answerAll()
  }
  // Deleting A answers its question, but the one about B has to stay. Clearing the page below
  // deletes B too, and its question goes with it.
  page.delete.mutate(idOf('A'))
  await server.answerAll()
  expect(questions.current.map(({ kept }) => kept?.about().name)).toEqual(['“B”'])
  page.rewrite.mutate({ before: page.rows(), after: [] })
  await server.answerAll()
  expect(questions.current).toEqual([])
})

test('a change that is sent late starts from the row as the one before has left it, whatever else still waits', async () => {
  page.delete.mutate(idOf('B'))
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  page.update.mutate({ id: idOf('A'), patch: { title: 'A2' } })
  await restart()
  void page.read()
  await (await server.request('GET')).answer()
  for (const title of ['A1', 'A2']) {
    const request = await server.request('PATCH')
    // Each request contains only the field that its own change has touched. A2 is sent after A1 is
    // answered, so it starts from the row with the title A1.
    expect(request.body).toEqual({ title })
    await request.answer()
  }
  // The deletion was made first and is still unanswered, so it has not held up the changes to
  // another row.
  expect(server.open()).toEqual([`DELETE ${idOf('B')}/`])
  await server.answerAll()
})

test('what a caller keeps under a key of its own is not left behind here as well', async () => {
  page.file.mutate({ row: emptyTask(), key: 'own' }, { onError: () => undefined })
  page.add.mutate({ id: idOf('A'), amount: 5, key: 'other' }, { onError: () => undefined })
  await restart()
  expect(unsentLists()).toEqual([])
})

test('what another window has left unsent stays when this one closes, too', async () => {
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  await restart()
  // The first list is not read again after the restart, so its change exists only in storage when
  // the window closes for the second time. Storing the second change must add to it and not
  // replace it.
  const otherId = randomId('page-')
  tasks.page(otherId).update.mutate({ id: idOf('B'), patch: { title: 'B1' } })
  await restart()
  expect(unsentLists()).toEqual([
    ['tasks', pageId],
    ['tasks', otherId],
  ])
})

test('a row that somebody has deleted since its move was refused is not made again on the other page', async () => {
  page.move.mutate({ row: page.rows()[0] as Task, toPageId: 'other' })
  // The move makes the row on the other page with a POST. That is refused here, and A is deleted
  // by somebody else before the user sends the move again. Repeating the POST would bring the
  // deleted row back.
  await server.answerUntil('POST')
  await (await server.request('POST')).refuse()
  server.rows().shift()
  await read()
  act(retryRefused)
  await server.answerAll()
  expect(server.rows().map(({ title }) => title)).toEqual(['B', 'C'])
})

test.each([
  ['under the new name of its field', { heading: 'title' } as const, ['A1', 'B', 'C'], 0],
  ['only when it can be read, and is shown otherwise', undefined, ['A', 'B', 'C'], 1],
])('what an earlier version has left behind is sent %s', async (_, oldNames, titles, asked) => {
  /** The tasks of a version that has one field. */
  const version = <Row extends RecordRow>(field: keyof Row, names?: Readonly<Record<string, keyof Row>>) =>
    createRecords<Row>({
      ...wireForm<Row>(
        (set) => set('title', field),
        (wire) => ({ id: wire.id, [field]: wire.title }) as unknown as Row,
      ),
      name: 'tasks',
      linksTo: [],
      key: 'tasks',
      path: '/api/tasks/',
      bulkKey: 'tasks',
      noun: 'task',
      samples: () => Promise.resolve([]),
      oldNames: names,
    }).page(pageId)
  // Both versions use the same name, path and page, so the second finds what the first has left
  // behind. They differ only in the name of the field that holds the title, and `oldNames` maps
  // `heading` to `title`.
  const [earlier, now] = [
    version<RecordRow & { heading: string }>('heading'),
    version<RecordRow & { title: string }>('title', oldNames),
  ]
  earlier.update.mutate({ id: idOf('A'), patch: { heading: 'A1' }, seen: { id: idOf('A'), heading: 'A' } })
  await restart()
  void now.read()
  await server.answerAll()
  // Whatever is shown is shown once, however often the list is read.
  void now.read()
  await server.answerAll()
  const questions = renderHook(() => useRefused()).result
  expect([server.rows().map(({ title }) => title), questions.current.length]).toEqual([titles, asked])

  // It stays until the user gives it up.
  act(retryRefused)
  // Sending again does nothing for a change that cannot be read. The question and the stored
  // change both survive the restart, so both counts stay at 1 until the user discards it. In the
  // other case both are 0.
  await restart()
  expect([questions.current.length, unsentLists().length]).toEqual([asked, asked])
  act(dropRefused)
  expect(unsentLists()).toEqual([])
})

test('what was kept before changes had kinds is sent all the same', async () => {
  const id = idOf('A')
  // Without a kind, the shape tells what a change does: both sides filled is an edit, no `after` a
  // deletion, no `before` a new row. Where both are null, `rows` holds a change to the whole list.
  const kept = [
    { before: { id, title: 'A' }, after: { id, title: 'A1' } },
    { before: { id: idOf('B'), title: 'B' }, after: null },
    { before: null, after: emptyTask({ title: 'D' }) },
    {
      before: null,
      after: null,
      rows: { before: [], after: [emptyTask({ title: 'E', createdAt: '2026-03-01' })] },
    },
  ]
  const list = JSON.stringify(['tasks', pageId])
  const stored = kept.map((change, place) => ({ ...change, id: `k${place}`, list, account: 'u1' }))
  // The changes are written to storage directly, as one array under one key, and the read below
  // has to find them there.
  localStorage.setItem('nuvra:unsent-changes', JSON.stringify(stored))
  expect(await read()).toEqual(['E', 'A1', 'C', 'D'])
  expect(unsentLists()).toEqual([])
})

test('a file for which there was no room is asked about at the next start, and what else waits is sent', async () => {
  limitStorage(5000)
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  // The notes alone are 5 × 1000 = 5000 characters, as much as the limit, so the file cannot be
  // stored. The new title of A is small and must not be lost with it.
  page.rewrite.mutate({ before: [], after: [emptyTask({ title: 'D', notes: 'long '.repeat(1000) })] })
  await restart()
  expect(await read()).toEqual(['A1', 'B', 'C'])
  const [question] = renderHook(() => useRefused()).result.current
  expect(question?.reason).toContain('no room')
  act(dropRefused)
  expect(unsentLists()).toEqual([])
})

test.each([0, 1])('two new rows that read the same are two, when %i of them had arrived', async (arrived) => {
  const twin = emptyTask({ title: 'Twin' })
  page.create.mutate(twin)
  // The second row differs from the first only in its id. If a row on the server were matched by
  // its content to both changes, the twin that had not arrived would be taken for done, and the
  // list would have four rows instead of five.
  page.create.mutate({ ...twin, id: 'tmp-2' })
  expect(page.rows()).toHaveLength(5)
  dispatchEvent(new Event('pagehide'))
  if (arrived) (await server.request('POST')).handle()
  await restart()
  expect(await read()).toEqual(['A', 'B', 'C', 'Twin', 'Twin'])
})

test('only what waits for an answer or for the user is left behind', async () => {
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  await server.answerAll()
  dispatchEvent(new Event('pagehide'))
  expect(unsentLists()).toEqual([])

  // The server already has the first title, so the row is found under A1. The refused change
  // counts as left behind until the user has decided about it, which `dropRefused` does here.
  page.update.mutate({ id: idOf('A1'), patch: { title: 'A2' } })
  await (await server.request('PATCH')).refuse()
  expect(unsentLists()).toEqual([['tasks', pageId]])
  dropRefused()
  expect(unsentLists()).toEqual([])
  // Ends the closing that was begun above, so that the next test starts with an open window.
  dispatchEvent(new Event('pageshow'))
})

describe('a new row that the server refuses', () => {
  const made = emptyTask()
  const questions = () => renderHook(() => useRefused()).result.current.length
  const shown = () => page.rows().map(({ title }) => title)

  beforeEach(async () => {
    // The tests share the object `made`, so each of them gives it a new id. Otherwise a row of an
    // earlier test could be taken for this one.
    made.id = randomId('tmp-')
    page.create.mutate(made)
    page.update.mutate({ id: made.id, patch: { title: 'Ty' } })
    await (await server.request('POST')).refuse()
    await server.answerAll()
  })
  const type = async (title: string) => {
    page.update.mutate({ id: made.id, patch: { title } })
    await server.answerAll()
  }

  test('stays where somebody is typing into it, and is made as it is by then', async () => {
    expect(shown()).toEqual(['A', 'B', 'C', 'Ty'])
    await type('Typed')
    // The server does not have this row, so reading the list again must not remove it. The new
    // order below contains its id as well, and must neither lose the row nor settle the question.
    expect(await read()).toEqual(['A', 'B', 'C', 'Typed'])
    page.reorder.mutate(page.rows().map(({ id }) => id))
    await server.answerAll()
    expect(shown()).toEqual(['A', 'B', 'C', 'Typed'])
    expect(questions()).toBe(1)

    await restart()
    act(retryRefused)
    await server.answerAll()
    expect(server.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C', 'Typed'])
    expect(shown()).toEqual(['A', 'B', 'C', 'Typed'])
    expect(unsentLists()).toEqual([])
  })

  test('is a row like any other once an undone deletion has brought it to the server', async () => {
    const before = page.rows()
    page.delete.mutate(made.id)
    await server.answerAll()
    // The undo brings the row to the server. From then on, typing has to change it there, and
    // nothing may make it a second time.
    page.takeBack({ before, after: page.rows() })
    await server.answerAll()
    await type('Typed')
    expect(server.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C', 'Typed'])
    expect(shown()).toEqual(['A', 'B', 'C', 'Typed'])
  })

  test.each([
    ['discarded', dropRefused],
    ['deleted', () => page.delete.mutate(made.id)],
    ['cleared away', () => page.rewrite.mutate({ before: page.rows(), after: [] })],
  ])('is gone for good when it is %s', async (_, leave) => {
    expect(questions()).toBe(1)
    act(leave)
    await server.answerAll()
    expect(shown()).not.toContain('Ty')
    // The list is also read again, since a row that was only hidden would come back at that point.
    expect(await read()).not.toContain('Ty')
    expect(questions()).toBe(0)
    expect(unsentLists()).toEqual([])
  })
})

test('a new row that was made unheard and deleted elsewhere since is gone, and nobody is asked', async () => {
  page.create.mutate(emptyTask({ title: 'N' }))
  await (await server.request('POST')).refuse(410)
  await server.answerAll()
  expect(await read()).toEqual(['A', 'B', 'C'])
  expect(renderHook(() => useRefused()).result.current).toEqual([])
  expect(unsentLists()).toEqual([])
})

test('what was typed into a new row counts, although the server had made the row without it', async () => {
  const made = emptyTask({ title: 'N' })
  page.create.mutate(made)
  const request = await server.request('POST')
  // The server makes the row as N and then reports a conflict. Sending it again must find that row
  // and give it the newer title, not add another one.
  request.handle()
  await request.refuse(409)
  page.update.mutate({ id: made.id, patch: { title: 'Named' } })
  await settle()
  retryRefused()
  await server.answerAll()
  expect(server.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C', 'Named'])
  expect(page.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C', 'Named'])
})

test('a move that goes on after a restart tells the event of its task where that is now', async () => {
  const pages = [aPage('other', 'tasks'), aPage('calendar', 'calendar')]
  queryClient.setQueryData(spacesKey, [aSpace('s', 'Home', pages)])
  // The task A and its event C point to each other. `server` keeps both in one list of rows, so C
  // stands for the event here, and its `link_page_id` has to follow the task to the other page.
  Object.assign(server.rows()[0] ?? {}, { calendar_page_id: 'calendar', calendar_event_id: idOf('C') })
  Object.assign(server.rows()[2] ?? {}, { task_id: idOf('A'), link_page_id: pageId })
  await read()
  page.move.mutate({ row: page.rows()[0] as Task, toPageId: 'other' })
  await restart()
  await read()
  await server.answerAll()
  expect(server.rows().find(({ title }) => title === 'C')).toMatchObject({ link_page_id: 'other' })
})

test('an event that moves takes its task along before it goes, or the server would part them', async () => {
  const pages = [aPage(pageId, 'tasks'), aPage('month', 'calendar')]
  queryClient.setQueryData(spacesKey, [aSpace('s', 'Home', pages)])
  const [task, other, event] = server.rows()
  Object.assign(task ?? {}, { calendar_page_id: 'week', calendar_event_id: event?.id })
  Object.assign(other ?? {}, { calendar_page_id: 'week', calendar_event_id: 'another' })
  await read()
  // The event is moved once for each task. The first task names this event and has to follow it.
  // The second names another event, although the moved row claims it, so its link must stay as it
  // is.
  for (const { id } of [task, other].filter((row) => row !== undefined)) {
    const row = { ...emptyEvent(), id: String(event?.id), title: 'Moved', taskId: id, linkPageId: pageId }
    events.page('week').move.mutate({ row, toPageId: 'month' })
    // The deletion of the old event is still unanswered here, so the expectation shows that the
    // task was linked to the new event before the old one went.
    await server.answerUntil('DELETE')
    expect(server.rows()[0]).toMatchObject({ calendar_page_id: 'month', calendar_event_id: 's4' })
    await server.answerAll()
  }
  expect(server.rows()[1]).toMatchObject({ calendar_page_id: 'week', calendar_event_id: 'another' })
})

test('a row that came without a date is known again, too', async () => {
  server = heldServer('/api/events/', 'events')
  const event = emptyEvent({ day: '2026-03-10' })
  events.page(pageId).create.mutate(event)
  await restart({ handled: true })
  // The query is started but not awaited, since its request is held until `answerAll`. `read`
  // cannot be used, because it reads tasks. A single row shows that the event made unheard was
  // recognized and not made again.
  const rows = queryClient.query(events.listQuery(pageId))
  await server.answerAll()
  expect(await rows).toHaveLength(1)
})
