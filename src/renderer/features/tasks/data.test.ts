/*
 * Checks what a confirmed change to a task does elsewhere: to its calendar event and to the
 * running focus session. Two held servers stand in for the API, and their requests stay unanswered
 * until `answerAll`. A change to an event is only sent after the task request has been answered,
 * so the tests answer the tasks first and the events second. Rows on these servers use the field
 * names of the wire, such as `due_date`, while patches use those of the model.
 */
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { useFocusSession } from '@/features/focus/runningSession'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { spacesKey } from '@/workspace/spaces/operations'
import { heldServer } from '../../../../test/renderer/heldServer'
import { tasks } from './data'
import type { Task } from './model'

let tasksServer: ReturnType<typeof heldServer>
let eventsServer: ReturnType<typeof heldServer>

beforeEach(() => {
  queryClient.setQueryData(spacesKey, [])
  eventsServer = heldServer('/api/events/', 'events')
  // Each held server puts its own `fetch` in place, so this one has to be kept before the next
  // server replaces it. The stub below then chooses between the two by address.
  const fetchEvents = fetch
  tasksServer = heldServer('/api/tasks/', 'tasks')
  const fetchTasks = fetch
  vi.stubGlobal('fetch', (address: string, request: RequestInit) =>
    (address.includes('/api/events/') ? fetchEvents : fetchTasks)(address, request),
  )
})

/** Loads a page with a single task. */
async function pageWith(fields: object) {
  tasksServer.add('Paint')
  Object.assign(tasksServer.rows()[0] ?? {}, { status: 'todo', due_date: '2026-03-10', ...fields })
  // The query client is shared by the tests, so a new page id keeps this list apart from those
  // already cached.
  const pageId = randomId('p')
  // Not awaited yet, because the request is only answered by the next line. Awaiting it here would
  // never finish.
  const reading = queryClient.query(tasks.listQuery(pageId))
  await tasksServer.answerAll()
  const [task] = await reading
  return { page: tasks.page(pageId), pageId, task: task as Task }
}

test.each<[what: string, patch: Partial<Task>, event: object]>([
  ['title', { title: 'Sand' }, { title: 'Sand' }],
  ['due date', { dueDate: '2026-03-12' }, { start_at: '2026-03-12', end_at: '2026-03-12' }],
])(
  'a new %s of a task also changes its event, and so does the undo, although neither page is open',
  async (_, patch, changed) => {
    eventsServer.add('Paint')
    const [event] = eventsServer.rows()
    Object.assign(event ?? {}, { all_day: true, start_at: '2026-03-10', end_at: '2026-03-10', task_id: 's1' })
    const { page, task } = await pageWith({ calendar_page_id: 'c', calendar_event_id: event?.id })

    // The priority isn't mirrored in the event, so this edit must not cause any request to the
    // events.
    page.update.mutate({ id: task.id, patch: { priority: 'high' } })
    await tasksServer.answerAll()
    expect(eventsServer.open()).toEqual([])

    const before = page.rows()
    page.update.mutate({ id: task.id, patch })
    // Read before the server answers, since the edit shows in the rows at once. The two snapshots
    // are what the undo needs.
    const after = page.rows()
    await tasksServer.answerAll()
    await eventsServer.answerAll()
    expect(eventsServer.rows()).toEqual([{ ...event, ...changed }])

    page.revert({ before, after })
    await tasksServer.answerAll()
    await eventsServer.answerAll()
    expect(eventsServer.rows()).toEqual([event])
  },
)

// Either condition is enough to leave the event alone. In the second case, the event was created
// on 1 March and the task on 2 March, so the task came from the event.
test.each([
  ['is no longer linked to the task', { task_id: null }],
  ['is older than the task', { task_id: 's1', created_at: '2026-03-01T08:00:00.000Z' }],
])('an event that %s keeps its title', async (_, fields) => {
  eventsServer.add('Paint')
  const [event] = eventsServer.rows()
  Object.assign(event ?? {}, { all_day: true, start_at: '2026-03-10', end_at: '2026-03-10', ...fields })
  const link = { calendar_page_id: randomId('c'), calendar_event_id: event?.id }
  const { page, task } = await pageWith({ ...link, created_at: '2026-03-02T08:00:00.000Z' })
  page.update.mutate({ id: task.id, patch: { title: 'Sand' } })
  await tasksServer.answerAll()
  await eventsServer.answerAll()
  expect(eventsServer.rows()).toEqual([event])
})

test('an event loses its link when its task is unlinked, but not if it is linked to something else by now', async () => {
  eventsServer.add('Paint', 'Run')
  const [own, other] = eventsServer.rows()
  Object.assign(own ?? {}, { task_id: 's1', link_page_id: 'p' })
  Object.assign(other ?? {}, { goal_id: 'g', link_page_id: 'p' })
  const calendarId = randomId('c')
  const { page, task } = await pageWith({ calendar_page_id: calendarId, calendar_event_id: own?.id })
  // The first turn moves the link to the other event, which releases the task's own one. The
  // second removes the link, but the other event belongs to a goal and not to this task, so it has
  // to stay as it is.
  for (const calendarLink of [{ pageId: calendarId, eventId: other?.id ?? '' }, null]) {
    page.update.mutate({ id: task.id, patch: { calendar: calendarLink } })
    await tasksServer.answerAll()
    await eventsServer.answerAll()
  }
  expect(eventsServer.rows()).toEqual([{ ...own, task_id: null, link_page_id: null }, other])
})

test('the running session follows its task to another page', async () => {
  const { page, pageId, task } = await pageWith({})
  const { result } = renderHook(useFocusSession)
  const plan = { focusMinutes: 25, breakMinutes: 5, cycles: 1 }
  act(() => result.current.start('f', { plan, taskId: task.id, taskPageId: pageId }))
  await act(async () => {
    page.move.mutate({ row: task, toPageId: 'other' })
    await tasksServer.answerAll()
  })
  const [moved] = tasksServer.rows()
  // A move gives the task a new id, so the session has to take over both the id and the page.
  expect(moved?.id).not.toBe(task.id)
  expect(result.current.session).toMatchObject({ taskId: moved?.id, taskPageId: 'other' })
  // The session lives outside the rendered hook and would go on running after the test.
  act(() => result.current.end())
})
