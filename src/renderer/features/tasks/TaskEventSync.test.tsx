import { act } from '@testing-library/react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { heldServer, settle } from '../../../../test/renderer/heldServer'
import { queryClient } from '@/lib/queryClient'
import { renderInWorkspace } from '../../../../test/renderer/render'
import { emptyTask } from './model'
import { TaskEventSync } from './TaskEventSync'

/** A task that stands on a calendar, in step with its event. */
async function linked() {
  const server = heldServer('/api/events/', 'events')
  server.add('Paint')
  Object.assign(server.rows()[0] ?? {}, { all_day: true, start_at: '2026-03-10', end_at: '2026-03-10' })
  const task = emptyTask({ dueDate: '2026-03-10' })
  const calendar = { pageId: 'c', eventId: 's1' }
  let rename: (title: string) => void = () => undefined
  function Linked() {
    const [title, setTitle] = useState('Paint')
    rename = setTitle
    return <TaskEventSync task={{ ...task, title, calendar }} onUnlink={() => expect.unreachable()} />
  }
  renderInWorkspace(<Linked />)
  await act(() => server.answerAll())
  return { server, rename: (title: string) => act(() => rename(title)) }
}

test('a change that the server refuses waits until the task is another one, and may come again then', async () => {
  const { server, rename } = await linked()
  rename('Sand')
  const refused = await server.request('PATCH')
  await act(() => refused.refuse(400))
  await act(() => server.answerAll())
  expect(server.rows()[0]).toMatchObject({ title: 'Paint' })

  for (const title of ['Varnish', 'Sand']) {
    rename(title)
    await act(() => server.answerAll())
    expect(server.rows()[0]).toMatchObject({ title })
  }
})

test('a change that the event ignores is sent once, and again when the event is another one', async () => {
  const { server, rename } = await linked()
  rename('Sand')
  const ignored = await server.request('PATCH')
  delete ignored.body['title']
  await act(() => ignored.answer())
  await act(() => settle())
  expect(server.open()).toEqual([])

  // Changed by somebody else, it follows its task, each time.
  for (const title of ['Varnish', 'Varnish']) {
    server.rows().splice(0, 1, ...server.rows().map((row) => ({ ...row, title })))
    void queryClient.invalidateQueries({ queryKey: ['calendar', 'c'] })
    await act(async () => (await server.request('GET')).answer())
    await act(() => server.answerAll())
    expect(server.rows()[0]).toMatchObject({ title: 'Sand' })
  }
})
