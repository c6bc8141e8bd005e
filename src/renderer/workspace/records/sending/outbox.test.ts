/*
 * Checks what becomes of changes to a list when the window closes before the server has responded.
 * The usual course is to change `page` while a held server leaves the requests open, to call
 * `server.restart()` for the end of one window and the start of the next, and then to read the
 * list, which sends what was left pending. The result is compared in the titles that are read, the
 * rows that the server holds and the lists that `pendingLists()` still names. Local storage and
 * the outbox outlive a restart, so tests that leave changes or questions behind discard them
 * before they end.
 */
import { act, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { events } from '@/features/calendar/data'
import { emptyEvent } from '@/features/calendar/model'
import { tasks } from '@/features/tasks/data'
import { emptyTask, type Task } from '@/features/tasks/model'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { heldServer, settle } from '../../../../../test/renderer/heldServer'
import { aPage, aSpace } from '../../../../../test/renderer/render'
import { limitStorage } from '../../../../../test/renderer/storage'
import {
  idOf,
  openPage,
  page,
  pageId,
  read,
  serve,
  server,
  storedTitles,
} from '../../../../../test/renderer/taskRows'
import { spacesKey } from '../../spaces/operations'
import { createRecords } from '../records'
import type { RecordRow } from '../types'
import { text, wireForm } from '../wire/wireForm'
import { discardRefused, retryRefused, useRefused } from './refused'
import { removeEntry, addEntry, onLeftBehind, pendingLists } from './outbox'

beforeEach(async () => {
  openPage()
  server.add('A', 'B', 'C')
  await read()
})

/**
 * Five changes to three rows, some of which build on others: the second edit of A follows the
 * first, and D is renamed before its creation has a response. Sent in order, they turn A, B, C
 * into A2, C, D1.
 */
function edit() {
  const newRow = emptyTask({ title: 'D' })
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  page.update.mutate({ id: idOf('A'), patch: { title: 'A2', notes: 'x' } })
  page.create.mutate(newRow)
  page.update.mutate({ id: newRow.id, patch: { title: 'D1' } })
  page.delete.mutate(idOf('B'))
}

test("windows that close at the same moment do not overwrite each other's pending changes", async () => {
  // The import below then yields a second copy of the outbox with its own state. It plays the
  // other window, while the copy imported at the top plays this one.
  vi.resetModules()
  const other = await import('./outbox')
  // `list` is the JSON text of the list's key, so 'one' is reported by `pendingLists()` as
  // ['one'].
  const change = (id: string) => ({
    id,
    list: JSON.stringify([id]),
    serialize: () => 'words',
    summary: () => ({ name: '', text: '' }),
  })
  addEntry(change('one'))
  other.addEntry(change('other'))
  const removeBoth = () => {
    removeEntry('one')
    other.removeEntry('other')
  }
  // If this test fails, its changes must not be pending in later tests.
  onTestFinished(removeBoth)
  // A window sees a moment later what another one has written to local storage.
  const store = localStorage
  // Reads find nothing while writes go through, so neither copy can know of the other's entry. If
  // both wrote to one shared key, the second write would replace the first.
  vi.stubGlobal('localStorage', {
    getItem: () => null,
    removeItem: () => undefined,
    setItem: (key: string, text: string) => store.setItem(key, text),
  })
  // Both copies live in the same test window, so this one event closes both.
  dispatchEvent(new Event('pagehide'))
  vi.stubGlobal('localStorage', store)
  // The real storage is back before this event, so that whatever reads it from here on finds both
  // entries.
  dispatchEvent(new Event('pageshow'))
  // Each window has its own clock, so either change may be the earlier one.
  expect(pendingLists().sort()).toEqual([['one'], ['other']])
  removeBoth()
  expect(pendingLists()).toEqual([])
})

test('changes that are pending when the window closes are sent at the next start', async () => {
  edit()
  // Without `handled`, the server has applied none of the open requests, so its rows are still the
  // old ones. The five changes count as one pending list.
  await server.restart()
  expect(storedTitles()).toEqual(['A', 'B', 'C'])
  expect(pendingLists()).toEqual([['tasks', pageId]])

  // The server may take longer to start than the window.
  const early = expect(page.read()).rejects.toThrow()
  // `early` already expects the rejection at this point. If it were attached only after the
  // refusal, the rejection could go unhandled.
  await (await server.request('GET')).refuse(503)
  await early
  expect(await read()).toEqual(['A2', 'C', 'D1'])
  expect(server.rows()).toMatchObject([{ title: 'A2', notes: 'x' }, { title: 'C' }, { title: 'D1' }])
  expect(pendingLists()).toEqual([])
})

// Resuming only the first of the two edits would bring back A1, a title that the user had already
// replaced with A.
describe.each([false, true])('an edit that was taken back at once (applied by the server: %s)', (handled) => {
  beforeEach(async () => {
    for (const title of ['A1', 'A']) page.update.mutate({ id: idOf('A'), patch: { title } })
    await server.restart({ handled })
  })

  test('is not back at the next start', async () => {
    expect(await read()).toEqual(['A', 'B', 'C'])
    expect(pendingLists()).toEqual([])
  })

  test('is not back if the next start got no response either', async () => {
    const early = expect(page.read()).rejects.toThrow()
    // The read has its rows now but is still expected to reject, since the restart interrupts the
    // sending of the stored changes. They must survive this second interruption too.
    await (await server.request('GET')).answer()
    await server.restart()
    await early
    expect(await read()).toEqual(['A', 'B', 'C'])
    expect(pendingLists()).toEqual([])
  })
})

test('an undo that is pending when the window closes is still sent as an undo at the next start', async () => {
  const renamed = page.record(() => page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } }))
  // The rename is completed first, so that the undo is the only change left pending.
  await server.answerAll()
  page.revert(renamed)
  await server.restart()
  void page.read()
  // Answers what comes before the PUT and leaves the PUT itself open, so that its path can be
  // examined.
  await server.answerUntil('PUT')
  expect((await server.request('PUT')).path).toContain('&turn=undo')
  await server.answerAll()
  expect(storedTitles()).toEqual(['A', 'B', 'C'])
})

test('a new row that waits for the next start is created before all later ones', async () => {
  for (const title of ['D', 'E']) page.create.mutate(emptyTask({ title }))
  // A 503 counts as no response rather than a refusal, so D is still to be sent when the window
  // starts to close.
  await (await server.request('POST')).refuse(503)
  dispatchEvent(new Event('pagehide'))
  // If E were sent on its own now, the server would create it before D, and the order checked
  // below would be wrong.
  await server.answerAll()
  await server.restart({ isLeaving: true })
  expect(await read()).toEqual(['A', 'B', 'C', 'D', 'E'])
  expect(storedTitles()).toEqual(['A', 'B', 'C', 'D', 'E'])
})

test('changes whose responses were lost are not applied twice', async () => {
  edit()
  // Here the server has applied the open requests and only the responses are lost. Sending the
  // creation of D again must not add a second D.
  await server.restart({ handled: true })
  expect(await read()).toEqual(['A2', 'C', 'D1'])
  expect(pendingLists()).toEqual([])
})

test.each([false, true])(
  'a new row that is deleted before its response arrives stays deleted (created by the server: %s)',
  async (handled) => {
    const newRow = emptyTask()
    page.create.mutate(newRow)
    page.delete.mutate(newRow.id)
    // If the server has created the row, the deletion must still reach it. If not, the row must
    // not come into being at the next start.
    await server.restart({ handled })
    expect(await read()).toEqual(['A', 'B', 'C'])
    // The server's own rows are counted as well, because a list that merely hides the new row
    // would pass the check above.
    expect(server.rows()).toHaveLength(3)
    expect(pendingLists()).toEqual([])
  },
)

test('a new row keeps the name that it got after it had failed if the window closes while it is sent again', async () => {
  const row = emptyTask({ title: 'D' })
  page.create.mutate(row)
  await (await server.request('POST')).refuse()
  // The row exists only here, since its creation was refused. The new name must therefore become
  // part of what is sent again.
  page.update.mutate({ id: row.id, patch: { title: 'D1' } })
  retryRefused()
  // The POST of the second attempt stays open, so that the window closes in the middle of it.
  await server.answerUntil('POST')
  await server.restart()
  expect(await read()).toEqual(['A', 'B', 'C', 'D1'])
})

test('a new row that is deleted while it is sent again stays deleted', async () => {
  const newRow = emptyTask()
  page.create.mutate(newRow)
  await (await server.request('POST')).refuse(503)
  // The 503 leaves the creation to be repeated, and the deletion arrives before that has
  // succeeded. Neither the repetition nor the next start may leave the row behind.
  page.delete.mutate(newRow.id)
  await server.restart()
  expect(await read()).toEqual(['A', 'B', 'C'])
  expect(server.rows()).toHaveLength(3)
})

test.each([
  ['fails', { status: 500 }],
  ['creates the row but its response is lost', { status: 500, handled: true }],
  ['responds while the window closes', { status: 200, isLeaving: true }],
  ['refuses the row', { status: 403 }],
])('text typed into a new row is there at the next start when the server %s', async (_, reaction) => {
  // Fills in what a case leaves out. The case is spread last, so its own values win.
  const { status, handled, isLeaving } = { handled: false, isLeaving: false, ...reaction }
  const newRow = emptyTask()
  page.create.mutate(newRow)
  page.update.mutate({ id: newRow.id, patch: { title: 'Typed' } })
  const request = await server.request('POST')
  // The row is stored before the failure is reported. With status 500, this window then takes the
  // creation for failed although the row exists, and the next start must not add another.
  if (handled) request.handle()
  // Dispatched before the answer, so that the response reaches a window that is already closing.
  if (isLeaving) dispatchEvent(new Event('pagehide'))
  await (status === 200 ? request.answer() : request.refuse(status))
  await server.restart({ isLeaving })
  // With new modules, the next start knows only what was stored.
  vi.resetModules()
  // Stored changes belong to an account, and the new session module has not been given one yet. It
  // is therefore set before the list is read.
  await (await import('@/lib/server/session')).setAccountId('u1')
  const { tasks: next } = await import('@/features/tasks/data')
  // Not awaited, since the query cannot finish until the held server answers below.
  void (await import('@/lib/queryClient')).queryClient.query(next.listQuery(pageId))
  await server.answerAll()
  expect(
    next
      .page(pageId)
      .rows()
      .map(({ title }) => title),
  ).toEqual(['A', 'B', 'C', 'Typed'])
  ;(await import('./refused')).retryRefused()
  // This matters for the 403, which is a refusal: the row is shown in the list, but the server
  // gets it only when the user has it sent again.
  await server.answerAll()
  expect(storedTitles()).toEqual(['A', 'B', 'C', 'Typed'])
})

test('a resumed change keeps what others have changed since, and merges long texts', async () => {
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1', notes: 'mine' } })
  page.delete.mutate(idOf('B'))
  await server.restart()
  // These rows change after the restart and before the read, as if somebody else had been at work
  // in between. Their title wins over A1, while the two notes are joined.
  Object.assign(server.rows()[0] ?? {}, { title: 'Elsewhere', notes: 'theirs,' })
  // A resumed deletion spares a row that others have written into, so B stays.
  Object.assign(server.rows()[1] ?? {}, { notes: 'Important' })
  expect(await read()).toEqual(['Elsewhere', 'B', 'C'])
  expect(server.rows()[0]).toMatchObject({ notes: 'theirs, mine' })
})

test('a stored change is dropped when somebody has deleted its row since', async () => {
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  await server.restart()
  server.rows().shift()
  void page.read()
  await settle()
  // Only reads are answered. A change that was sent nevertheless would stay open, end the loop and
  // show up in the first list of the expectation.
  while (server.open()[0] === 'GET') await (await server.request('GET')).answer()
  expect([server.open(), pendingLists()]).toEqual([[], []])
})

describe.each([false, true])('a pending change to the whole list (applied by the server: %s)', (handled) => {
  const newRow = (title: string, created_at: string) => ({
    ...server.rows()[0],
    id: title,
    title,
    created_at,
  })
  beforeEach(async () => {
    // Built before `serve()`, because `newRow` copies the remaining fields from a row of the
    // current server, and `serve()` starts with no rows. The creation dates run from 1 March for A
    // to 3 March for C.
    const rows = ['A', 'B', 'C'].map((title) =>
      newRow(title, `2026-03-0${'ABC'.indexOf(title) + 1}T08:00:00Z`),
    )
    serve()
    server.rows().push(...rows)
    await read()
  })

  test.each<[string, () => void, string[]]>([
    [
      'an undone deletion',
      () => {
        // Taken before the deletion, so that the two sides of the reverted change differ by B
        // alone.
        const before = page.rows()
        page.delete.mutate('B')
        page.revert({ before, after: page.rows() })
      },
      ['A', 'B', 'C'],
    ],
    ['a new order', () => page.reorder.mutate(['C', 'A', 'B']), ['C', 'A', 'B']],
    [
      'an imported file',
      () =>
        page.rewrite.mutate({
          before: page.rows(),
          after: [emptyTask({ title: 'D' }), emptyTask({ title: 'E' })],
        }),
      ['D', 'E'],
    ],
    [
      'an imported file and an edit of its rows',
      () => {
        // Kept in a variable because the edit needs the id of E, which so far exists only in the
        // unsent import.
        const rows = ['D', 'E'].map((title) => emptyTask({ title }))
        page.rewrite.mutate({ before: page.rows(), after: rows })
        page.update.mutate({ id: rows[1]?.id ?? '', patch: { title: 'E1' } })
      },
      ['D', 'E1'],
    ],
  ])('is sent at the next start: %s', async (_, change, expected) => {
    change()
    // An undone deletion sends other requests before its PUT. They are answered first, so that the
    // PUT is the open request which the restart then applies.
    if (handled) await server.answerUntil('PUT')
    await server.restart({ handled })
    expect(await read()).toEqual(expected)
    expect(storedTitles()).toEqual(expected)
    expect(pendingLists()).toEqual([])
  })
})

test('an import whose response was lost adds no row twice, even if somebody has deleted one of the rows since', async () => {
  const createdAt = '2026-03-01T08:00:00Z'
  const rows = ['D', 'E', 'F'].map((title) => emptyTask({ title, createdAt }))
  page.rewrite.mutate({ before: page.rows(), after: rows })
  await server.answerUntil('PUT')
  await server.restart({ handled: true })
  // Removes one imported row after the server has applied the import. The resumed import puts it
  // back and must recognize the other two as already there.
  server.rows().shift()
  expect(await read()).toEqual(['D', 'E', 'F'])
})

test('a page that is cleared at the next start keeps the rows that somebody has written in since', async () => {
  page.rewrite.mutate({ before: page.rows(), after: [] })
  await server.restart()
  // Of the three rows that the clearing would remove, only B has been written into since, so A and
  // C go and B stays.
  Object.assign(server.rows()[1] ?? {}, { notes: 'Important' })
  expect(await read()).toEqual(['B'])
})

test.each([
  ['can be copied when somebody has deleted the row since', false, 1],
  ['is dropped when the row was deleted here', true, 0],
])('text that was typed before the window closed %s', async (_, isOwn, asked) => {
  page.update.mutate({ id: idOf('A'), patch: { notes: 'Long' } })
  // With the user's own deletion pending as well, the typed text is no longer wanted, so no
  // question is asked about it.
  if (isOwn) page.delete.mutate(idOf('A'))
  await server.restart()
  server.rows().shift()
  void page.read()
  await settle()
  // Reads are answered, and every other request gets a 404, as the row no longer exists. The
  // method is the first word of an open entry, such as DELETE in "DELETE id/".
  while (server.open().length > 0) {
    const request = await server.request(server.open()[0]?.split(' ')[0] ?? '')
    await (request.method === 'GET' ? request.answer() : request.refuse(404))
  }
  const questions = renderHook(() => useRefused()).result.current
  expect(questions.map(({ entry }) => entry?.summary().text)).toEqual(asked ? ['Long'] : [])
  act(discardRefused)
})

test('a resumed edit is based on the one before it, whatever else is pending', async () => {
  page.delete.mutate(idOf('B'))
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  page.update.mutate({ id: idOf('A'), patch: { title: 'A2' } })
  await server.restart()
  void page.read()
  await (await server.request('GET')).answer()
  // The edits arrive one after the other, each with its own title. The second is compared with A1,
  // although the list was read when the title was still A.
  for (const title of ['A1', 'A2']) {
    const request = await server.request('PATCH')
    expect(request.body).toEqual({ title })
    await request.answer()
  }
  // The deletion of B has had no response all this time, so the edits of A did not wait for it.
  expect(server.open()).toEqual([`DELETE ${idOf('B')}/`])
  await server.answerAll()
})

test('a change with an idempotency key from its caller does not go into the outbox', async () => {
  page.createUnseen.mutate({ row: emptyTask(), key: 'own' }, { onError: () => undefined })
  page.addTime.mutate({ id: idOf('A'), amount: 5, key: 'other' }, { onError: () => undefined })
  // Neither request got a response. An ordinary change would now leave its list pending.
  await server.restart()
  expect(pendingLists()).toEqual([])
})

test('the stored changes of another window stay when this one closes', async () => {
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  await server.restart()
  const otherId = randomId('page-')
  tasks.page(otherId).update.mutate({ id: idOf('B'), patch: { title: 'B1' } })
  // The second close must add its change to those in storage instead of replacing them.
  await server.restart()
  expect(pendingLists()).toEqual([
    ['tasks', pageId],
    ['tasks', otherId],
  ])
})

test.each([
  ['sent with the new name of its field', { heading: 'title' } as const, ['A1', 'B', 'C'], 0],
  ['shown to the user when it cannot be read', undefined, ['A', 'B', 'C'], 1],
])('a stored change of an earlier version is %s', async (_, oldNames, titles, asked) => {
  /** A version of the app in which tasks have a single field. */
  const version = <Row extends RecordRow>(
    fields: Parameters<typeof wireForm<Row>>[0],
    names?: Readonly<Record<string, keyof Row>>,
  ) =>
    createRecords<Row>({
      ...wireForm<Row>(fields),
      name: 'tasks',
      linksTo: [],
      key: 'tasks',
      path: '/api/tasks/',
      bulkKey: 'tasks',
      noun: 'task',
      oldNames: names,
    }).page(pageId)
  // Both versions use the same name, key and path and map their field to the server's title. They
  // differ only in what the field is called here, `heading` or `title`.
  const [earlier, now] = [
    version<RecordRow & { heading: string }>({ heading: text('title') }),
    version<RecordRow & { title: string }>({ title: text('title') }, oldNames),
  ]
  // `seen` supplies the row in the earlier form, since the list was read with the present fields.
  earlier.update.mutate({ id: idOf('A'), patch: { heading: 'A1' }, seen: { id: idOf('A'), heading: 'A' } })
  await server.restart()
  void now.read()
  await server.answerAll()
  // The user is asked only once, however often the list is read.
  void now.read()
  await server.answerAll()
  const questions = renderHook(() => useRefused()).result
  expect([storedTitles(), questions.current.length]).toEqual([titles, asked])
  expect(questions.current.map(({ entry }) => entry?.summary().text)).toEqual(asked ? ['A1'] : [])

  // The change stays until the user discards it.
  act(retryRefused)
  // Sending it again cannot help while its field is unknown, so the question and the stored change
  // must both outlast the restart. In the other case there is nothing left to ask.
  await server.restart()
  expect([questions.current.length, pendingLists().length]).toEqual([asked, asked])
  act(discardRefused)
  expect(pendingLists()).toEqual([])
})

test('sends changes that were stored before they had a kind', async () => {
  const id = idOf('A')
  // In this order the changes become an edit, a removal, a creation and a list change. The last
  // has neither `before` nor `after` and is recognized by its `rows`.
  const changes = [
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
  // There is no `version` here, which is what makes `migrateChange` convert the entries.
  const stored = changes.map((change, index) => ({ ...change, id: `k${index}`, list, account: 'u1' }))
  localStorage.setItem('nuvra:unsent-changes', JSON.stringify(stored))
  expect(await read()).toEqual(['E', 'A1', 'C', 'D'])
  expect(pendingLists()).toEqual([])
})

test('an import without room in local storage is reported at the next start, and all other changes are sent', async () => {
  // The notes of the import alone have 5 × 1000 = 5000 characters, so its entry exceeds the limit
  // while the short rename still fits.
  limitStorage(5000)
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  page.rewrite.mutate({ before: [], after: [emptyTask({ title: 'D', notes: 'long '.repeat(1000) })] })
  await server.restart()
  expect(await read()).toEqual(['A1', 'B', 'C'])
  const [question] = renderHook(() => useRefused()).result.current
  expect(question?.reason).toContain('no room')
  act(discardRefused)
  expect(pendingLists()).toEqual([])
})

test.each([0, 1])(
  'two new rows with the same content stay two rows when the server has created %i of them',
  async (arrived) => {
    const twin = emptyTask({ title: 'Twin' })
    page.create.mutate(twin)
    page.create.mutate({ ...twin, id: 'tmp-2' })
    expect(page.rows()).toHaveLength(5)
    dispatchEvent(new Event('pagehide'))
    // The server creates the first twin but its response is lost. If rows were matched by content
    // alone, that one row would pass for both, and the second twin would be missing.
    if (arrived) (await server.request('POST')).handle()
    await server.restart()
    expect(await read()).toEqual(['A', 'B', 'C', 'Twin', 'Twin'])
  },
)

test('only pending and failed changes are stored', async () => {
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  await server.answerAll()
  // The edit has been confirmed, so closing must not store it.
  dispatchEvent(new Event('pagehide'))
  expect(pendingLists()).toEqual([])

  // The row is looked up by its new title, which the server has by now.
  page.update.mutate({ id: idOf('A1'), patch: { title: 'A2' } })
  await (await server.request('PATCH')).refuse()
  expect(pendingLists()).toEqual([['tasks', pageId]])
  discardRefused()
  expect(pendingLists()).toEqual([])
  // Ends the closing that began above, since later tests use the same outbox.
  dispatchEvent(new Event('pageshow'))
})

test("a move that is resumed after a restart updates the link in the task's event", async () => {
  const pages = [aPage('other', 'tasks'), aPage('calendar', 'calendar')]
  queryClient.setQueryData(spacesKey, [aSpace('s', 'Home', pages)])
  // The task and its event point at each other: A names C as its event, and C names A and its
  // page. One held server supplies both kinds of row here.
  Object.assign(server.rows()[0] ?? {}, { calendar_page_id: 'calendar', calendar_event_id: idOf('C') })
  Object.assign(server.rows()[2] ?? {}, { task_id: idOf('A'), link_page_id: pageId })
  // The list was last read before the links were set, and the moved row must contain them.
  await read()
  page.move.mutate({ row: page.rows()[0] as Task, toPageId: 'other' })
  await server.restart()
  await read()
  await server.answerAll()
  expect(server.rows().find(({ title }) => title === 'C')).toMatchObject({ link_page_id: 'other' })
})

test('a new row without a creation date is not created twice either', async () => {
  const calendar = heldServer('/api/events/', 'events')
  const event = emptyEvent({ day: '2026-03-10' })
  events.page(pageId).create.mutate(event)
  await calendar.restart({ handled: true })
  // Started before the answers and awaited after them, because the held server would otherwise
  // keep it waiting.
  const rows = queryClient.query(events.listQuery(pageId))
  await calendar.answerAll()
  expect(await rows).toHaveLength(1)
})

test('another window sends nothing for a closing one that may still get its responses', () => {
  vi.useFakeTimers()
  const readAgain = vi.fn()
  const stop = onLeftBehind(readAgain)
  // Browsers send storage events only to the other windows, so the test changes the storage and
  // dispatches the event itself.
  const store = (id: string, isStored: boolean) => {
    const key = `nuvra:unsent-changes:${id}`
    const newValue = isStored ? JSON.stringify({ id, list: '["tasks","p"]' }) : null
    if (newValue === null) localStorage.removeItem(key)
    else localStorage.setItem(key, newValue)
    dispatchEvent(new StorageEvent('storage', { key, newValue }))
  }
  store('half-typed', true)
  store('saved', true)
  // Removed within the waiting time, as when the closing window still gets its response.
  store('half-typed', false)
  vi.advanceTimersByTime(1900)
  expect(readAgain).not.toHaveBeenCalled()
  // This brings the total to 2100 ms. The change still stored has now waited long enough to count
  // as left behind, which it had not at 1900 ms.
  vi.advanceTimersByTime(200)
  expect(readAgain).toHaveBeenCalledWith(['tasks', 'p'])
  readAgain.mockClear()
  // Once a change counts as left behind, its removal means that somebody has sent it, so the list
  // is read again without a further wait.
  store('saved', false)
  expect(readAgain).toHaveBeenCalledOnce()
  stop()
})

test('a list is read again when another window has finished the changes of a crashed one', () => {
  vi.useFakeTimers()
  const readAgain = vi.fn()
  const stop = onLeftBehind(readAgain)
  for (const id of ['new note', 'its text']) {
    // A removal has no new value, so the list can only be learned from the old one.
    const oldValue = JSON.stringify({ id, list: '["notes","p"]', window: 'other' })
    dispatchEvent(
      new StorageEvent('storage', { key: `nuvra:unsent-changes:${id}`, oldValue, newValue: null }),
    )
  }
  // Both removals concern the same list and come together, so they must lead to a single read.
  vi.advanceTimersByTime(1000)
  expect(readAgain).toHaveBeenCalledExactlyOnceWith(['notes', 'p'])
  stop()
})
