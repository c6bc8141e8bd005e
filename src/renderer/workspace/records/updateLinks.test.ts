/*
 * Moves rows between pages and checks that links in other rows follow to the new page and the new
 * id. A test puts the page tree under `spacesKey`, where `updateLinks` finds the target page and
 * the lists to search, and then fills a held server whose rows get the ids `s1`, `s2` and so on. A
 * move adds a copy under the next free id and drops the old row, so expected rows shift
 * accordingly. Requests are answered by the test, which lets it stop a move halfway.
 */
import { expect, test } from 'vitest'
import { transactions } from '@/features/budget/data'
import { emptyTransaction } from '@/features/budget/model'
import { events } from '@/features/calendar/data'
import { emptyEvent } from '@/features/calendar/model'
import { goals } from '@/features/goals/data'
import { emptyGoal } from '@/features/goals/model'
import { notes } from '@/features/notes/data'
import { emptyNote } from '@/features/notes/model'
import { tasks } from '@/features/tasks/data'
import { emptyTask } from '@/features/tasks/model'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { spacesKey } from '@/workspace/spaces/operations'
import { heldServer, settle } from '../../../../test/renderer/heldServer'
import { aPage, aSpace } from '../../../../test/renderer/render'

/**
 * The link lies two lists deep, next to a block without one, so the search has to descend and must
 * leave the neighbour as it is.
 */
const sheets = (block: object) => [{ id: 'sh', blocks: [{ id: 'b', type: 'text' }, block] }]

/** The fields of a link to a row, as the server stores them, by the type of the linked row. */
const LINK_FIELDS = {
  // The label is a parameter here because a link of the kind `calendar` shows the name of its
  // page, which changes with the move.
  calendar: (pageId: string, rowId: unknown, label: string) => ({
    calendar_page_id: pageId,
    calendar_event_id: rowId,
    sheets: sheets({ target: { kind: 'calendar', pageId, rowId, label } }),
  }),
  tasks: (pageId: string, rowId: unknown) => ({
    task_id: rowId,
    link_page_id: pageId,
    sheets: sheets({ target: { kind: 'task', pageId, rowId, label: 'Paint' } }),
  }),
  goals: (pageId: string, rowId: unknown) => ({
    goal: rowId,
    goal_id: rowId,
    link_page_id: pageId,
    sheets: sheets({ source: { pageId, goalId: rowId, label: 'Paint' } }),
  }),
  budget: (pageId: string, rowId: unknown) => ({
    expenses: [{ id: 'e', transaction_id: rowId, budget_page_id: pageId }],
  }),
  // Only `pageName` follows the page. The label is the title of the row, so it stays "Paint".
  notes: (pageId: string, rowId: unknown, label: string) => ({
    note_link: { kind: 'note', pageId, rowId, label: 'Paint' },
    quote_target: { pageId, pageName: label, noteId: rowId },
  }),
}

/**
 * The id that the server gives to "Paint", the first row added.
 */
const id = 's1'
const toPageId = 'there'

// The moves are wrapped in functions so that none starts before the test body has set up the pages
// and the server.
test.each([
  ['calendar', () => events.page('here').move.mutate({ row: { ...emptyEvent(), id }, toPageId })],
  ['tasks', () => tasks.page('here').move.mutate({ row: emptyTask({ id }), toPageId })],
  ['goals', () => goals.page('here').move.mutate({ row: emptyGoal({ id }), toPageId })],
  ['budget', () => transactions.page('here').move.mutate({ row: { ...emptyTransaction(), id }, toPageId })],
  ['notes', () => notes.page('here').move.mutate({ row: emptyNote({ id }), toPageId })],
] as const)(
  'links to a row of the type "%s" are updated when it moves to another page',
  async (type, move) => {
    queryClient.clear()
    // Lists are searched only on pages of their own type, so each type that can hold a link needs
    // a page here.
    const pages = [...Object.keys(LINK_FIELDS), 'bookshelf', 'trips'].map((typeId) =>
      aPage(`${typeId} for ${type}`, typeId),
    )
    queryClient.setQueryData(spacesKey, [
      aSpace('s', 'Home', [...pages, aPage('there', type, { name: 'There' })]),
    ])
    const server = heldServer('/api/', 'rows')
    server.add('Paint', 'Linking to it', 'Linking to another')
    const [, linking, other] = server.rows()
    Object.assign(linking ?? {}, LINK_FIELDS[type]('here', id, 'Here'))
    Object.assign(other ?? {}, LINK_FIELDS[type]('here', 'another', 'Here'))

    move()
    await server.answerAll()

    // `s1` is gone and its copy comes last, so the linking rows have moved up by one. The new id
    // is read from the server.
    const [after, unchanged, moved] = server.rows()
    expect(after).toMatchObject({ title: 'Linking to it', ...LINK_FIELDS[type]('there', moved?.id, 'There') })
    // This link has the same page but another row id. Matching by page alone would wrongly send it
    // to "There".
    expect(unchanged).toMatchObject({
      title: 'Linking to another',
      ...LINK_FIELDS[type]('here', 'another', 'Here'),
    })
  },
)

test('a move is finished at the next start when the window closes before all links are updated', async () => {
  const pages = [aPage('here', 'tasks'), aPage('there', 'tasks'), aPage('week', 'calendar')]
  queryClient.setQueryData(spacesKey, [aSpace('s', 'Home', pages)])
  const server = heldServer('/api/', 'rows')
  server.add('Paint', 'Paint')
  Object.assign(server.rows()[1] ?? {}, { task_id: id, link_page_id: 'here' })
  tasks.page('here').move.mutate({ row: emptyTask({ id }), toPageId: 'there' })
  // Stops at the request that creates the copy. Once that is answered, `s3` exists while the link
  // still names `s1`.
  await server.answerUntil('POST')
  await (await server.request('POST')).answer()
  dispatchEvent(new Event('pagehide'))
  // Without this read the links cannot be updated, so the move has to stay unfinished.
  await (await server.request('GET')).refuse(503)
  await settle()
  expect(server.open()).toEqual([])

  dispatchEvent(new Event('pageshow'))
  void tasks.page('here').read()
  await server.answerAll()
  // Exactly two rows remain: the old one is deleted, and the copy `s3` from the first attempt is
  // used again instead of a second one being made.
  expect(server.rows()).toMatchObject([{ task_id: 's3', link_page_id: 'there' }, { id: 's3' }])
})

test('links are updated again when the move of their row is undone and redone', async () => {
  const linking = (pageId: string, rowId: unknown) => ({ sheets: LINK_FIELDS.tasks(pageId, rowId).sheets })
  const [here, there] = [randomId('p'), randomId('p')]
  const pages = [aPage(here, 'tasks'), aPage(there, 'tasks'), aPage('diary', 'notes')]
  queryClient.setQueryData(spacesKey, [aSpace('s', 'Home', pages)])
  const server = heldServer('/api/', 'tasks', true)
  server.add('Linking to it', 'Paint')
  const [note, row] = server.rows()
  Object.assign(row ?? {}, { page: here })
  Object.assign(note ?? {}, { page: 'diary', ...linking(here, row?.id) })
  // The list is awaited only further down, since the server has to answer the request first.
  const list = queryClient.query(tasks.listQuery(here))
  await server.answerAll()

  // Looks up the id of the task each time, because a move changes it. The note stays first and the
  // task second, as the old row goes and the copy is added at the end.
  const isOn = async (page: string) => {
    await server.answerAll()
    const task = server.rows()[1]
    expect(server.rows()).toMatchObject([linking(page, task?.id), { title: 'Paint', page }])
  }
  const { move, record, revert } = tasks.page(here)
  const [task] = await list
  const moved = record(() => task && move.mutate({ row: task, toPageId: there }))
  await isOn(there)
  // Reverting returns a record of its own, and reverting that one is the redo.
  const undone = revert(moved)
  await isOn(here)
  revert(undone)
  await isOn(there)
})

test('a task and its event keep their links when both move at the same time', async () => {
  const pages = ['list', 'other'].map((name) => aPage(name, 'tasks'))
  const calendars = ['week', 'month'].map((name) => aPage(name, 'calendar'))
  queryClient.setQueryData(spacesKey, [aSpace('s', 'Home', [...pages, ...calendars])])
  const server = heldServer('/api/', 'rows')
  server.add('Paint', 'Paint')
  const [task, event] = server.rows()
  Object.assign(task ?? {}, { calendar_page_id: 'week', calendar_event_id: 's2' })
  Object.assign(event ?? {}, { task_id: id, link_page_id: 'list' })
  const calendar = { pageId: 'week', eventId: 's2' }
  // Neither move is awaited, so both are under way together, each row still carrying the old id of
  // the other.
  tasks.page('list').move.mutate({ row: emptyTask({ id, calendar }), toPageId: 'other' })
  const row = { ...emptyEvent(), id: 's2', taskId: id, linkPageId: 'list' }
  events.page('week').move.mutate({ row, toPageId: 'month' })
  await server.answerAll()
  // The task goes from `s1` to `s3` and the event from `s2` to `s4`. Each copy must name the new
  // id and page of the other, whichever is finished first.
  expect(server.rows()).toMatchObject([
    { id: 's3', calendar_page_id: 'month', calendar_event_id: 's4' },
    { id: 's4', task_id: 's3', link_page_id: 'other' },
  ])
})
