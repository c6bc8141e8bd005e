import { act, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { events } from '@/features/calendar/data'
import { emptyEvent } from '@/features/calendar/model'
import { tasks } from '@/features/tasks/data'
import { emptyTask, type Task } from '@/features/tasks/model'
import { randomId } from '@/lib/ids'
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

/** On the other page the tag "Work" has another id, and its own one is what is "Home" here. */
const nameTags = (there: string) =>
  writeStoredSettings(pageSettingsKey('tasks', there), {
    tags: [
      { id: 'there', label: 'Work' },
      { id: 'work', label: 'Home' },
    ],
  })

test('a row moves: it leaves at once, is made there as it is by then, and deleted here', async () => {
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
  expect(create.body).toMatchObject({ title: 'A', page: 'other', tags: ['there'] })
  expect(create.path).toMatch(`&from=${task.id}`)
  await create.answer()
  // Another computer has written into it since.
  Object.assign(server.rows()[0] ?? {}, { notes: 'Theirs' })
  await (await server.request('GET')).answer()
  const update = await server.request('PATCH')
  expect([update.path.split('?')[0], update.body]).toEqual(['/api/tasks/s3/', { notes: 'Theirs' }])
  await update.answer()
  await (await server.request('DELETE')).refuse()
  // Both pages tell what became of it.
  expect(titles()).toEqual(['A', 'B'])
  await server.answerAll()
  expect(titles()).toEqual(['A', 'B', 'A'])

  // Once more: it is there already, and here somebody else has deleted it meanwhile.
  const moved = page.move.mutateAsync({ row: task, toPageId: 'other' })
  await server.answerUntil('DELETE')
  await (await server.request('DELETE')).refuse(404)
  await server.answerAll()
  expect((await moved)?.id).toBe('s3')
})

test.each([
  ['written since', false],
  ['refused at first', true],
])('what was %s of a row that could not leave goes along when it leaves after all', async (_, isRefused) => {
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

test('a move whose last answer is lost leaves the row there as it was brought, not as this page knew it', async () => {
  await show('A')
  Object.assign(server.rows()[0] ?? {}, { notes: 'Theirs' })
  page.move.mutate({ row: cached()?.[0] as Task, toPageId: 'other' })
  await server.answerUntil('DELETE')
  const removal = await server.request('DELETE')
  removal.handle()
  await removal.refuse(503)
  await vi.waitFor(() => expect(server.open()).not.toEqual([]))
  await server.answerAll()
  expect(server.rows()).toMatchObject([{ page: 'other', notes: 'Theirs' }])
})

describe('a task that leaves its page in the step in which it comes to another one', () => {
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
    Object.assign(server.rows()[1] ?? {}, { page: 'week', task_id: idOf('A'), link_page_id: pageId })
    page.move.mutate({ row: cached()?.[0] as Task, toPageId: there })
    await server.answerUntil('POST')
  })

  test('takes the words along that somebody has written since it was read', async () => {
    const early = await server.request('POST')
    expect(early.path).toContain(`&over=${fingerprintOf(server.rows()[0])}`)
    Object.assign(server.rows()[0] ?? {}, { notes: 'Theirs' })
    await early.refuse(412)
    await server.answerAll()
    expect(server.rows()).toMatchObject([{ title: 'Its event' }, { page: there, notes: 'Theirs' }])
  })

  test.each(['when it is asked again', 'after a restart'])(
    'is still followed by its event %s, when nobody heard of it',
    async (when) => {
      const creation = await server.request('POST')
      creation.handle()
      server.rows().shift()
      if (when === 'after a restart') {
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

test('a row that another window has taken away unnoticed is made nowhere when it moves', async () => {
  await show('A', 'B')
  server.rows().shift()
  page.move.mutate({ row: cached()?.[0] as Task, toPageId: 'other' })
  await server.answerAll()
  expect(storedTitles()).toEqual(['B'])
})

test.each([
  ['which this page does not know', []],
  ['and written into', [412]],
])('words for a row that another window has moved, %s, go where it is', async (_, before) => {
  await show('A')
  const { id } = cached()?.[0] as Task
  page.update.mutate({ id, patch: { notes: 'Mine' } })
  Object.assign(server.rows()[0] ?? {}, { id: 'moved', page: 'other', notes: 'Theirs' })
  for (const status of before) await (await server.request('PATCH')).refuse(status)
  await server.answerUntil('PATCH')
  await (await server.request('PATCH')).refuse(404, { moved: { id: 'moved', page: 'other' } })
  await server.answerAll()
  expect(server.rows()).toMatchObject([{ id: 'moved', notes: 'Theirs Mine' }])
  expect(renderHook(() => useRefused()).result.current).toEqual([])
})

test('rows that change places do not wait for each other, whatever else waits on their pages', async () => {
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
    move.mutate({ row, toPageId: pages[1 - at] ?? '' })
    reorder.mutate([])
  }
  await server.answerAll()
  expect(server.rows().map(({ title, page }) => [title, page])).toEqual([
    ['From 0', pages[1]],
    ['From 1', pages[0]],
  ])
})

describe('a move that is undone', () => {
  const there = randomId('page-')
  const titlesOn = (page: string) =>
    server.rows().flatMap((row) => (row['page'] === page ? [row['title']] : []))

  /** The middle one of three rows has moved. */
  async function moved() {
    nameTags(there)
    serve(true)
    await show()
    for (const title of ['A', 'B', 'C']) page.create.mutate(emptyTask({ title, tags: ['work'] }))
    await server.answerAll()
    const row = cached()?.[1] as Task
    return page.record(() => page.move.mutate({ row, toPageId: there }))
  }

  test('brings the row to its place, as it stands on the other page by now, and leaves nothing there', async () => {
    const move = await moved()
    await server.answerAll()
    expect([titles(), titlesOn(there)]).toEqual([['A', 'C'], ['B']])
    expect(server.rows().at(-1)).toMatchObject({ tags: ['there'] })
    Object.assign(server.rows().at(-1) ?? {}, { notes: 'Changed there', tags: ['there', 'work'] })

    const undone = page.revert(move)
    expect(titles()).toEqual(['A', 'B', 'C'])
    await server.answerAll()
    expect([titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'B', 'C'], []])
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

  test('and redone, before any answer has come, ends where the last key has left it', async () => {
    let step = await moved()
    for (const shown of ['A B C', 'A C', 'A B C']) {
      step = page.revert(step)
      expect(titles()?.join(' ')).toBe(shown)
    }
    await server.answerAll()
    expect([titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'B', 'C'], []])
  })

  test('after it was refused leaves the row where it is', async () => {
    const move = await moved()
    await server.answerUntil('POST')
    await (await server.request('POST')).refuse()
    await server.answerAll()
    page.revert(move)
    await server.answerAll()
    expect([titles(), titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'B', 'C'], ['A', 'B', 'C'], []])
  })

  test('makes nothing anew that somebody has deleted there', async () => {
    const move = await moved()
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

test('a row that somebody has deleted since its move was refused is not made again on the other page', async () => {
  await show('A', 'B', 'C')
  page.move.mutate({ row: page.rows()[0] as Task, toPageId: 'other' })
  await server.answerUntil('POST')
  await (await server.request('POST')).refuse()
  server.rows().shift()
  await read()
  act(retryRefused)
  await server.answerAll()
  expect(storedTitles()).toEqual(['B', 'C'])
})

test('a new row that was refused, and leaves while an undo is under way, is not given up with what that takes back', async () => {
  await show('A')
  const edit = page.record(() => page.update.mutate({ id: idOf('A'), patch: { title: 'B' } }))
  await server.answerAll()
  page.create.mutate(emptyTask({ title: 'New' }))
  await (await server.request('POST')).refuse()
  await server.answerAll()
  page.revert(edit)
  page.move.mutate({ row: cached()?.[1] as Task, toPageId: 'other' })
  await server.answerAll()
  act(retryRefused)
  await server.answerAll()
  expect(server.rows()).toMatchObject([{ title: 'A' }, { title: 'New', page: 'other' }])
})

test('an event that moves takes its task along before it goes, or the server would part them', async () => {
  await show('A', 'B', 'C')
  const pages = [aPage(pageId, 'tasks'), aPage('month', 'calendar')]
  queryClient.setQueryData(spacesKey, [aSpace('s', 'Home', pages)])
  const [task, other, event] = server.rows()
  Object.assign(task ?? {}, { calendar_page_id: 'week', calendar_event_id: event?.id })
  Object.assign(other ?? {}, { calendar_page_id: 'week', calendar_event_id: 'another' })
  await read()
  for (const { id } of [task, other].filter((row) => row !== undefined)) {
    const row = { ...emptyEvent(), id: String(event?.id), title: 'Moved', taskId: id, linkPageId: pageId }
    events.page('week').move.mutate({ row, toPageId: 'month' })
    await server.answerUntil('DELETE')
    expect(server.rows()[0]).toMatchObject({ calendar_page_id: 'month', calendar_event_id: 's4' })
    await server.answerAll()
  }
  expect(server.rows()[1]).toMatchObject({ calendar_page_id: 'week', calendar_event_id: 'another' })
})
