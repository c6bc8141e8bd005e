/*
 * Checks how a linked task pushes its title to its calendar event, and when it must not repeat an
 * update. Two held servers, one for tasks and one for events, keep requests open until a test
 * answers or refuses them. The helper renders the link and leaves the update of the event to the
 * test.
 */
import { act } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { heldServer, settle } from '../../../../test/renderer/heldServer'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { useRowIds, useRows } from '@/workspace/records/hooks'
import { renderInWorkspace } from '../../../../test/renderer/render'
import { tasks } from './data'
import { isLinked } from './syncEvents'
import { TaskEventSync } from './TaskEventSync'

/** Renders a linked task with its event on a calendar. Both have the same title and day. */
async function renderLinkedTask() {
  const calendar = randomId('c')
  const pageId = randomId('p')
  const server = heldServer('/api/events/', 'events')
  // Taken before the next `heldServer` call, which puts its own `fetch` in place; the stub below
  // picks one of the two by address.
  const fetchEvents = fetch
  server.add('Paint')
  const event = { all_day: true, start_at: '2026-03-10', end_at: '2026-03-10' }
  // The link runs both ways through `s1`, the id of the first row on either server.
  Object.assign(server.rows()[0] ?? {}, { ...event, task_id: 's1' })
  const tasksServer = heldServer('/api/tasks/', 'tasks')
  const fetchTasks = fetch
  vi.stubGlobal('fetch', (address: string, request: RequestInit) =>
    (address.includes('/api/events/') ? fetchEvents : fetchTasks)(address, request),
  )
  tasksServer.add('Paint')
  const link = { calendar_page_id: calendar, calendar_event_id: 's1' }
  Object.assign(tasksServer.rows()[0] ?? {}, { due_date: '2026-03-10', status: 'todo', ...link })

  function Linked() {
    const { data = [] } = useRows(tasks, pageId)
    const ids = useRowIds(tasks, pageId)
    return data.filter(isLinked).map((task) => <TaskEventSync key={task.id} task={task} ids={ids} />)
  }
  renderInWorkspace(<Linked />)
  // The tasks go first, because the component that reads the calendar is rendered only for loaded
  // linked tasks.
  await act(() => tasksServer.answerAll())
  await act(() => server.answerAll())
  return {
    server,
    calendar,
    rename: (title: string) =>
      act(async () => {
        // Answers the task server alone, so the update of the event stays open for the test to
        // handle.
        tasks.page(pageId).update.mutate({ id: 's1', patch: { title } })
        await tasksServer.answerAll()
      }),
  }
}

// The title "Sand" is refused at first, yet accepted later, once "Varnish" has come in between.
test('a refused update of the event is sent again only after the task has changed', async () => {
  const { server, rename } = await renderLinkedTask()
  await rename('Sand')
  const refused = await server.request('PATCH')
  await act(() => refused.refuse(400))
  await act(() => server.answerAll())
  expect(server.rows()[0]).toMatchObject({ title: 'Paint' })

  for (const title of ['Varnish', 'Sand']) {
    await rename(title)
    await act(() => server.answerAll())
    expect(server.rows()[0]).toMatchObject({ title })
  }
})

test('an update that the event ignores is sent once, and again after the event has changed', async () => {
  const { server, calendar, rename } = await renderLinkedTask()
  await rename('Sand')
  const ignored = await server.request('PATCH')
  // Without the title in its body, the update succeeds but leaves the event as "Paint".
  delete ignored.body['title']
  await act(() => ignored.answer())
  await act(() => settle())
  // No open request means that the unchanged event did not set off the same update again.
  expect(server.open()).toEqual([])

  // Each time somebody else changes the event, it is updated again.
  for (const title of ['Varnish', 'Varnish']) {
    // The same foreign title comes twice, since a repeated change has to be corrected again too.
    server.rows().splice(0, 1, ...server.rows().map((row) => ({ ...row, title })))
    void queryClient.invalidateQueries({ queryKey: ['calendar', calendar] })
    await act(async () => (await server.request('GET')).answer())
    await act(() => server.answerAll())
    expect(server.rows()[0]).toMatchObject({ title: 'Sand' })
  }
})
