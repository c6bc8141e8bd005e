/*
 * Runs the tasks and events that are kept in memory through the same calls as a server would get.
 * The two differ in their options: example rows, new ids, and what happens when a row is missing.
 */
import { expect, test } from 'vitest'
import { events } from '@/features/calendar/data'
import { emptyEvent } from '@/features/calendar/model'
import { tasks } from '@/features/tasks/data'
import { emptyTask } from '@/features/tasks/model'

test('pages without a server start with the example rows and keep what is done to them', async () => {
  const { list, create, update, delete: remove, replace } = tasks.mock
  const rows = await list('a')
  expect(rows.map(({ id }) => id)).toEqual(['t-1', 't-2', 't-3', 't-4', 't-5', 't-6', 't-7', 't-8'])
  // Changes only the copy that `list` returned. The update below still finds all three subtasks.
  rows[0]?.subtasks.pop()

  // All three work on the same array. The deletion comes last because it replaces the array with a
  // filtered one.
  const [created, done] = await Promise.all([
    create('a', emptyTask({ title: 'New', isSample: true })),
    update('a', 't-1', { status: 'done' }),
    remove('a', 't-2'),
  ])
  expect(created).toMatchObject({ title: 'New', isSample: false })
  expect(created.id).toMatch(/^t-[0-9a-z]{8}$/)
  expect(done).toMatchObject({ completedAt: expect.any(String) as string, subtasks: { length: 3 } })
  expect((await list('a')).map(({ id }) => id).slice(0, 2)).toEqual(['t-1', 't-3'])
  expect(await list('b')).toHaveLength(8)
  await expect(update('a', 't-2', {})).rejects.toThrow('No task t-2')
  expect(await replace('b', [])).toEqual([])
})

test('calendars start empty, keep the ids of their events, and miss none', async () => {
  const { list, create, update } = events.mock
  expect(await list('a')).toEqual([])
  const event = { ...emptyEvent(), isSample: true }
  // Without a prefix for ids, the event keeps the one it came with.
  expect((await create('a', event)).id).toBe(event.id)
  expect(await update('a', event.id, { title: 'New' })).toMatchObject({ title: 'New', isSample: false })
  expect(await update('a', 'gone', {})).toBeNull()
})
