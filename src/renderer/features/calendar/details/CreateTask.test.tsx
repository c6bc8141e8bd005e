/*
 * Checks the order of the two links: the event gets its link first, and the task is told about the
 * event only when `onApply` is called.
 */
import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { heldServer, settle } from '../../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../../test/renderer/render'
import { emptyEvent } from '../model'
import { CreateTask } from './CreateTask'

test('a task created from an event is linked to the event once the event is linked to the task', async () => {
  const server = heldServer('/api/', 'rows')
  const linked = vi.fn<(link: object, onApply: () => void) => void>()
  const { user } = renderInWorkspace(
    <CreateTask event={{ ...emptyEvent(), id: 'e1' }} pageId="c" onLinked={linked} />,
    { spaces: [aSpace('s', 'Home', [aPage('t', 'tasks')])] },
  )
  await user.click(screen.getByRole('button', { name: 'Create a task from this event' }))
  await act(() => server.answerAll())
  // The component has created the task and handed over the link. The test plays the parent, which
  // decides when the link applies.
  const [link, onApply] = linked.mock.lastCall ?? []
  expect(link).toEqual({ taskId: 's1', goalId: null, linkPageId: 't' })
  await settle()
  // No request may be waiting here, since the task must not name the event yet.
  expect(server.open()).toEqual([])

  onApply?.()
  await server.answerAll()
  expect(server.rows()).toMatchObject([{ id: 's1', calendar_page_id: 'c', calendar_event_id: 'e1' }])
})
