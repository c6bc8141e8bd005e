/*
 * Checks what moving rows between pages does to the list on screen, to the requests and to the
 * rows that the server ends up with. The tests play the server by hand: they hold a request, then
 * answer it, refuse it, or let the server handle it while its response gets lost. Writing straight
 * into `server.rows()` stands for another window or computer, so what this window has cached is
 * out of date until it reads again. The order of these steps is what each case is about: a change
 * before the copy is made takes another path than one before the deletion.
 */
import { act, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { events } from '@/features/calendar/data'
import { emptyEvent } from '@/features/calendar/model'
import { tasks } from '@/features/tasks/data'
import { emptyTask, type Task } from '@/features/tasks/model'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { pageSettingsKey, writeStoredSettings } from '@/lib/settings/pageSettings'
import { aPage, aSpace } from '../../../../../test/renderer/render'
import {
  cached,
  idOf,
  openPage,
  page,
  pageId,
  read,
  serve,
  server,
  show,
  storedTitles,
  titles,
} from '../../../../../test/renderer/taskRows'
import { fingerprintOf } from '../../../../shared/fingerprint.ts'
import { spacesKey } from '../../spaces/operations'
import { retryRefused, useRefused } from '../sending/refused'

beforeEach(openPage)

/** On the other page, the tag "Work" has the id "there", and the id "work" belongs to the tag "Home". */
const nameTags = (there: string) =>
  writeStoredSettings(pageSettingsKey('tasks', there), {
    tags: [
      { id: 'there', label: 'Work' },
      { id: 'work', label: 'Home' },
    ],
  })

test('a moved row disappears at once, is created on the other page with its latest changes, and is deleted here', async () => {
  nameTags('other')
  await show('A', 'B')
  Object.assign(server.rows()[0] ?? {}, { tags: ['work'] })
  await read()
  queryClient.setQueryData(spacesKey, [])
  const task = cached()?.[0] as Task
  page.move.mutate({ row: task, toPageId: 'other' })
  expect(titles()).toEqual(['B'])
  await server.answerUntil('POST')
  const create = await server.request('POST')
  // The tag keeps its meaning, not its id. Sent unchanged, 'work' would turn into "Home" on the
  // other page.
  expect(create.body).toMatchObject({ title: 'A', page: 'other', tags: ['there'] })
  expect(create.path).toMatch(`&from=${task.id}`)
  await create.answer()
  // Another computer has changed it since.
  Object.assign(server.rows()[0] ?? {}, { notes: 'Theirs' })
  // The row may change after it was copied, so the move reads the list again before it deletes.
  // What differs from the row as it was sent, here just the notes, goes to the copy as a patch.
  // Deleting without this read would lose it.
  await (await server.request('GET')).answer()
  const update = await server.request('PATCH')
  expect([update.path.split('?')[0], update.body]).toEqual(['/api/tasks/s3/', { notes: 'Theirs' }])
  await update.answer()
  await (await server.request('DELETE')).refuse()
  // The deletion was refused, so the row is on both pages. They share this server's one list.
  expect(titles()).toEqual(['A', 'B'])
  await server.answerAll()
  expect(titles()).toEqual(['A', 'B', 'A'])

  // The second attempt finds the copy. Here, somebody else has deleted the row in the meantime.
  const moved = page.move.mutateAsync({ row: task, toPageId: 'other' })
  await server.answerUntil('DELETE')
  // A 404 counts as a successful deletion, because the row is gone either way. The refused attempt
  // was still in `startedMoves`, so this move reuses it with its key and ends with the existing
  // copy 's3' instead of making another.
  await (await server.request('DELETE')).refuse(404)
  await server.answerAll()
  expect((await moved)?.id).toBe('s3')
})

// The two cases differ in order. An edit made before the move is sent first, because the move
// waits for earlier changes to the same row. An edit made after the refusal has to be found when
// the retry reads the row again.
test.each([
  ['was made after the refusal', false],
  ['was refused as well', true],
])('a retried move takes along an edit that %s', async (_, isRefused) => {
  serve(true)
  await show()
  page.create.mutate(emptyTask({ title: 'A' }))
  await server.answerAll()
  const write = () => page.update.mutate({ id: idOf('A'), patch: { notes: 'Words' } })
  if (isRefused) write()
  page.move.mutate({ row: cached()?.[0] as Task, toPageId: 'other' })
  if (isRefused) await (await server.request('PATCH')).refuse()
  await server.answerUntil('DELETE')
  await (await server.request('DELETE')).refuse()
  if (!isRefused) write()
  await server.answerAll()
  retryRefused()
  await server.answerAll()
  expect(server.rows()).toMatchObject([{ page: 'other', notes: 'Words' }])
})

test('a move that is retried after a lost response keeps what others have written', async () => {
  await show('A')
  Object.assign(server.rows()[0] ?? {}, { notes: 'Theirs' })
  page.move.mutate({ row: cached()?.[0] as Task, toPageId: 'other' })
  await server.answerUntil('DELETE')
  const removal = await server.request('DELETE')
  // The server deletes the row, but the window gets a 503 and cannot know that. When the move runs
  // again, the row is missing from the list, and `createCopy` falls back on `first`, the row as it
  // was first sent. Otherwise it would take the row for one that somebody else had deleted.
  removal.handle()
  await removal.refuse(503)
  // The repeated request does not have to be there at once, so this waits until one is open before
  // the rest is answered.
  await vi.waitFor(() => expect(server.open()).not.toEqual([]))
  await server.answerAll()
  expect(server.rows()).toMatchObject([{ page: 'other', notes: 'Theirs' }])
})

describe('moving a task in a single request', () => {
  let there = ''

  beforeEach(async () => {
    there = randomId('page-')
    serve(true)
    const pages = [aPage(pageId, 'tasks'), aPage(there, 'tasks'), aPage('week', 'calendar')]
    queryClient.setQueryData(spacesKey, [aSpace('s', 'Home', pages)])
    await show()
    page.create.mutate(emptyTask({ title: 'A' }))
    await server.answerAll()
    server.add('Its event')
    // The event refers to the task by both its id and its page. Both change with the move, so both
    // have to be updated.
    Object.assign(server.rows()[1] ?? {}, { page: 'week', task_id: idOf('A'), link_page_id: pageId })
    page.move.mutate({ row: cached()?.[0] as Task, toPageId: there })
    // Stops while the creation is still unanswered, so that each test decides what becomes of it.
    await server.answerUntil('POST')
  })

  test('keeps what somebody has written since the task was read', async () => {
    const early = await server.request('POST')
    // `over` carries the fingerprint of the row that this window knows. It has to be compared
    // before the next line changes the server's row, which then no longer matches it.
    expect(early.path).toContain(`&over=${fingerprintOf(server.rows()[0])}`)
    Object.assign(server.rows()[0] ?? {}, { notes: 'Theirs' })
    // A conflict does not fail the move. `createCopy` reads the list again and builds the copy
    // from the current row, which brings in the notes. Once `MAX_TRIES` is exceeded, it goes on
    // without a base to compare with.
    await early.refuse(412)
    await server.answerAll()
    expect(server.rows()).toMatchObject([{ title: 'Its event' }, { page: there, notes: 'Theirs' }])
  })

  test.each(['after a retry', 'after a restart'])(
    'updates the link of its event %s, although the first response was lost',
    async (when) => {
      const creation = await server.request('POST')
      creation.handle()
      // Takes the old task out of the list, so the repeated move cannot find it there and must go
      // on from what it remembers.
      server.rows().shift()
      if (when === 'after a restart') {
        // After a restart, `first` is no longer in memory. A move with the origin 'resumed' uses
        // the `copy` in the change itself instead, and still gets as far as updating the link.
        await server.restart()
        void queryClient.query({ ...tasks.listQuery(pageId), staleTime: 0 })
      } else await creation.refuse(503)
      await vi.waitFor(() => expect(server.open()).not.toEqual([]))
      await server.answerAll()
      expect(server.rows()).toMatchObject([
        { task_id: 's3', link_page_id: there },
        { id: 's3', page: there },
      ])
    },
  )
})

test('moving a row that another window has deleted creates nothing', async () => {
  await show('A', 'B')
  // The row is still in this window's cache. The move reads the list before it creates anything,
  // finds no row and has no earlier copy to fall back on, so it resolves to null.
  server.rows().shift()
  page.move.mutate({ row: cached()?.[0] as Task, toPageId: 'other' })
  await server.answerAll()
  expect(storedTitles()).toEqual(['B'])
})

test.each([
  ['moved', []],
  ['edited and moved', [412]],
])('an edit is saved on the new page of a row that another window has %s', async (_, before) => {
  await show('A')
  const { id } = cached()?.[0] as Task
  page.update.mutate({ id, patch: { notes: 'Mine' } })
  Object.assign(server.rows()[0] ?? {}, { id: 'moved', page: 'other', notes: 'Theirs' })
  for (const status of before) await (await server.request('PATCH')).refuse(status)
  await server.answerUntil('PATCH')
  // The 404 names the row's new id and page, which lets the edit follow it there. In the second
  // case a 412 comes first, so the edit has already been repeated once by then.
  await (await server.request('PATCH')).refuse(404, { moved: { id: 'moved', page: 'other' } })
  await server.answerAll()
  // Both texts survive: the edit is merged into the notes on the new page instead of replacing
  // them. Nothing is left for the user to decide.
  expect(server.rows()).toMatchObject([{ id: 'moved', notes: 'Theirs Mine' }])
  expect(renderHook(() => useRefused()).result.current).toEqual([])
})

test('two pages can exchange rows while other writes are pending on both', async () => {
  serve(true)
  const pages = [pageId, randomId('page-')]
  for (const [at, id] of pages.entries()) {
    server.add(`From ${at}`)
    Object.assign(server.rows()[at] ?? {}, { page: id })
    void queryClient.query(tasks.listQuery(id))
  }
  await server.answerAll()
  for (const [at, id] of pages.entries()) {
    const { rows, update, move, reorder } = tasks.page(id)
    const row = rows()[0] as Task
    update.mutate({ id: row.id, patch: { notes: 'first' } })
    // `1 - at` picks the opposite page: 1 for 0, and 0 for 1. Each move reserves a place on the
    // page whose own row is leaving, between two other writes, so the pages must not end up
    // waiting for each other.
    move.mutate({ row, toPageId: pages[1 - at] ?? '' })
    reorder.mutate([])
  }
  await server.answerAll()
  expect(server.rows().map(({ title, page }) => [title, page])).toEqual([
    ['From 0', pages[1]],
    ['From 1', pages[0]],
  ])
})

describe('undoing a move', () => {
  const there = randomId('page-')
  const titlesOn = (page: string) =>
    server.rows().flatMap((row) => (row['page'] === page ? [row['title']] : []))

  /** Moves the middle one of three rows. */
  async function moved() {
    nameTags(there)
    serve(true)
    await show()
    for (const title of ['A', 'B', 'C']) page.create.mutate(emptyTask({ title, tags: ['work'] }))
    await server.answerAll()
    const row = cached()?.[1] as Task
    // Returns while the move is still on its way. The caller chooses how far the server gets
    // before the change is reverted.
    return page.record(() => page.move.mutate({ row, toPageId: there }))
  }

  test('puts the row back into its place with the changes from the other page, and redo moves it again', async () => {
    const move = await moved()
    await server.answerAll()
    expect([titles(), titlesOn(there)]).toEqual([['A', 'C'], ['B']])
    expect(server.rows().at(-1)).toMatchObject({ tags: ['there'] })
    // This window's record of the arrived row lacks these changes, so the undo has to fetch them
    // from the server.
    Object.assign(server.rows().at(-1) ?? {}, { notes: 'Changed there', tags: ['there', 'work'] })

    const undone = page.revert(move)
    // A returning row is added at the end, which would give A, C, B. A second change to the list
    // puts it back in the middle.
    expect(titles()).toEqual(['A', 'B', 'C'])
    await server.answerAll()
    expect([titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'B', 'C'], []])
    // The ids are mapped back by label: 'there' is "Work", which is 'work' here, and 'work' is
    // "Home", which is 'home' here.
    expect(cached()?.[1]).toMatchObject({ notes: 'Changed there', tags: ['work', 'home'] })

    page.revert(undone)
    expect(titles()).toEqual(['A', 'C'])
    await server.answerAll()
    expect(server.rows().at(-1)).toMatchObject({
      page: there,
      notes: 'Changed there',
      tags: ['there', 'work'],
    })
  })

  test('can alternate with redo before the server has responded', async () => {
    let step = await moved()
    // Undo, redo, undo. The first move is still in `startedMoves` at the redo. Because the undo
    // has set `isUndone`, a new attempt begins; otherwise the redo would get the old one back and
    // do nothing.
    for (const shown of ['A B C', 'A C', 'A B C']) {
      step = page.revert(step)
      expect(titles()?.join(' ')).toBe(shown)
    }
    await server.answerAll()
    expect([titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'B', 'C'], []])
  })

  test('leaves the row where it is when the move was refused', async () => {
    const move = await moved()
    await server.answerUntil('POST')
    await (await server.request('POST')).refuse()
    await server.answerAll()
    // After the refusal the row is in this page's list again. `revertMove` takes a row that is
    // here for one to redo, so without its `canRevert` check this would send the row away once
    // more.
    page.revert(move)
    await server.answerAll()
    expect([titles(), titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'B', 'C'], ['A', 'B', 'C'], []])
  })

  test('does not restore a row that somebody has deleted on the other page', async () => {
    const move = await moved()
    // Loads the other page's list. `isMissing` reports a row as gone just when that list is
    // loaded, and this is what keeps the undo from showing the row again.
    void queryClient.query(tasks.listQuery(there))
    await server.answerAll()
    tasks.page(there).delete.mutate(server.rows().at(-1)?.id ?? '')
    await server.answerAll()
    page.revert(move)
    expect(titles()).toEqual(['A', 'C'])
    await server.answerAll()
    expect([titles(), titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'C'], ['A', 'C'], []])
  })
})

test('retrying a refused move creates nothing when somebody has deleted the row since', async () => {
  await show('A', 'B', 'C')
  page.move.mutate({ row: page.rows()[0] as Task, toPageId: 'other' })
  await server.answerUntil('POST')
  // A refusal clears `first`, because no copy was made. If it stayed, the retry would take the
  // missing row for one whose response was lost, and would create it on the other page.
  await (await server.request('POST')).refuse()
  server.rows().shift()
  await read()
  act(retryRefused)
  await server.answerAll()
  expect(storedTitles()).toEqual(['B', 'C'])
})

test('a refused new row can still be saved after it was moved while an undo was pending', async () => {
  await show('A')
  const edit = page.record(() => page.update.mutate({ id: idOf('A'), patch: { title: 'B' } }))
  await server.answerAll()
  page.create.mutate(emptyTask({ title: 'New' }))
  await (await server.request('POST')).refuse()
  await server.answerAll()
  page.revert(edit)
  // The server has not made this row yet. While it is in `refused`, `storedId` throws the reason
  // of that refusal, so the move cannot go ahead before the creation succeeds.
  page.move.mutate({ row: cached()?.[1] as Task, toPageId: 'other' })
  await server.answerAll()
  act(retryRefused)
  await server.answerAll()
  expect(server.rows()).toMatchObject([{ title: 'A' }, { title: 'New', page: 'other' }])
})

test('moving an event updates the link of its task first, or the server would remove that link', async () => {
  await show('A', 'B', 'C')
  const pages = [aPage(pageId, 'tasks'), aPage('month', 'calendar')]
  queryClient.setQueryData(spacesKey, [aSpace('s', 'Home', pages)])
  const [task, other, event] = server.rows()
  Object.assign(task ?? {}, { calendar_page_id: 'week', calendar_event_id: event?.id })
  // This task is linked to a different event, although the event moved in the second round names
  // it as its task.
  Object.assign(other ?? {}, { calendar_page_id: 'week', calendar_event_id: 'another' })
  await read()
  for (const { id } of [task, other].filter((row) => row !== undefined)) {
    const row = { ...emptyEvent(), id: String(event?.id), title: 'Moved', taskId: id, linkPageId: pageId }
    events.page('week').move.mutate({ row, toPageId: 'month' })
    await server.answerUntil('DELETE')
    // Checked while the deletion is still waiting: the link must already point to the copy 's4' on
    // the new page by then.
    expect(server.rows()[0]).toMatchObject({ calendar_page_id: 'month', calendar_event_id: 's4' })
    await server.answerAll()
  }
  // A link that does not point to the moved event stays as it was.
  expect(server.rows()[1]).toMatchObject({ calendar_page_id: 'week', calendar_event_id: 'another' })
})
