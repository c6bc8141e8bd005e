import { act } from '@testing-library/react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { heldServer } from '../../../../test/renderer/heldServer'
import { renderInWorkspace } from '../../../../test/renderer/render'
import { emptyTask } from './model'
import { TaskEventSync } from './TaskEventSync'

test('a change that the server refuses waits until the task is another one, and may come again then', async () => {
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

  act(() => rename('Sand'))
  const refused = await server.request('PATCH')
  await act(() => refused.refuse(400))
  await act(() => server.answerAll())
  expect(server.rows()[0]).toMatchObject({ title: 'Paint' })

  for (const title of ['Varnish', 'Sand']) {
    act(() => rename(title))
    await act(() => server.answerAll())
    expect(server.rows()[0]).toMatchObject({ title })
  }
})
