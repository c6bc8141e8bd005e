/*
 * Checks the order of requests when a task is put on a calendar before the server has stored the
 * task itself. The server's answers are held back, so the test decides when each one arrives.
 */
import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { heldServer } from '../../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../../test/renderer/render'
import { tasks } from '../data'
import { emptyTask } from '../model'
import { TaskCalendarField } from './TaskCalendarField'

test('a task that is still being created gets its event, even if the popover has been closed', async () => {
  const server = heldServer('/api/', 'tasks')
  const linked = vi.fn()
  const task = emptyTask({ title: 'Call' })
  // Starts the creation without waiting, so the task still has its temporary id when the field is
  // rendered.
  tasks.page('t').create.mutate(task)
  const spaces = [aSpace('s', 'Home', [aPage('t', 'tasks'), aPage('c', 'calendar', { name: 'Days' })])]
  const { user } = renderInWorkspace(
    <TaskCalendarField task={task} pageId="t" locked={false} onChange={linked} />,
    { spaces },
  )
  await user.click(screen.getByRole('button', { name: 'Add to a calendar' }))
  await user.click(screen.getByRole('button', { name: 'Home / Days' }))
  await user.keyboard('{Escape}')
  expect(screen.queryByText('Adding to the calendar…')).toBeNull()

  // The first POST creates the task. The event's POST follows once that is answered, and so can
  // carry the stored id `s1`.
  const creation = await server.request('POST')
  await act(() => creation.answer())
  const event = await server.request('POST')
  expect(event.path).toMatch('/api/events/')
  expect(event.body).toMatchObject({ title: 'Call', task_id: 's1', link_page_id: 't' })
  await act(() => server.answerAll())
  // The link is reported although closing the popover has removed the creator.
  expect(linked).toHaveBeenCalledExactlyOnceWith({ pageId: 'c', eventId: 's2' })
})
