/*
 * Checks that editing a task updates its linked event through the data layer alone, with no
 * component rendered. Two held servers stand for the tasks and the events, so the test can see
 * which of them an edit reaches.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { queryClient } from '@/lib/queryClient'
import { heldServer } from '../../../../test/renderer/heldServer'
import { tasks } from './data'
import type { Task } from './model'

let board: ReturnType<typeof heldServer>
let calendar: ReturnType<typeof heldServer>

beforeEach(() => {
  calendar = heldServer('/api/events/', 'events')
  // Each held server puts its own `fetch` in place, so the first has to be kept before the second
  // is made. The stub below then routes requests by address.
  const toCalendar = fetch
  board = heldServer('/api/tasks/', 'tasks')
  const toBoard = fetch
  vi.stubGlobal('fetch', (address: string, request: RequestInit) =>
    (address.includes('/api/events/') ? toCalendar : toBoard)(address, request),
  )
})

test.each<[what: string, patch: Partial<Task>, event: object]>([
  ['name', { title: 'Sand' }, { title: 'Sand' }],
  ['day', { dueDate: '2026-03-12' }, { start_at: '2026-03-12', end_at: '2026-03-12' }],
])('a new %s reaches the event on its calendar while neither page is open', async (what, patch, changed) => {
  calendar.add('Paint')
  const [event] = calendar.rows()
  // Event and task start with the same name and day, as an event that has parted from its task
  // isn't updated.
  Object.assign(event ?? {}, { all_day: true, start_at: '2026-03-10', end_at: '2026-03-10' })
  board.add('Paint')
  const link = { calendar_page_id: 'c', calendar_event_id: event?.id }
  Object.assign(board.rows()[0] ?? {}, { status: 'todo', due_date: '2026-03-10', ...link })
  const reading = queryClient.query(tasks.listQuery(what))
  await board.answerAll()
  const [task] = await reading

  // The priority has no part in the event, so this edit must send nothing to the calendar.
  const { update } = tasks.page(what)
  update.mutate({ id: task?.id ?? '', patch: { priority: 'high' } })
  await board.answerAll()
  expect(calendar.open()).toEqual([])

  update.mutate({ id: task?.id ?? '', patch })
  await board.answerAll()
  await calendar.answerAll()
  expect(calendar.rows()).toEqual([{ ...event, ...changed }])
})
