/*
 * Follows a linked task through a move and a deletion, with servers that answer when the test
 * tells them to. The order of the answers is the point: the note has to be read again before a
 * task that is absent from its page can be called deleted.
 */
import { act, screen } from '@testing-library/react'
import { Route, Routes } from 'react-router'
import { expect, test, vi } from 'vitest'
import { queryClient } from '@/lib/queryClient'
import { itemRoute } from '@/workspace/routes'
import { heldServer } from '../../../../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../../../../test/renderer/render'
import { NoteEditorPage } from '../../NoteEditorPage'

test('a linked task is shown as deleted only if it is deleted, not if it has moved to another page', async () => {
  const notesServer = heldServer('/api/notes/', 'notes')
  const fetchNotes = fetch
  const tasksServer = heldServer('/api/tasks/', 'tasks')
  const fetchTasks = fetch
  // Each original `fetch` was kept right after its server was set up, so requests can be sent to
  // the right one by address.
  vi.stubGlobal('fetch', (address: string, request: RequestInit) =>
    (address.includes('/api/notes/') ? fetchNotes : fetchTasks)(address, request),
  )
  tasksServer.add('Paint the wall')
  notesServer.add('Plans')
  // This changes the note on the server alone. The editor sees the new target once it reads the
  // note again.
  const linkTo = (pageId: string, rowId: string) => {
    const target = { kind: 'task', pageId, rowId, label: 'Paint' }
    Object.assign(notesServer.rows()[0] ?? {}, {
      sheets: [{ id: 'sh', blocks: [{ id: 'b', type: 'link', text: '', target }] }],
    })
  }
  const task = (title: string) => screen.findByRole('button', { name: title })

  const page = aPage('wall', 'notes')
  const space = aSpace('s', 'Home', [page, aPage('here', 'tasks'), aPage('there', 'tasks')])
  linkTo('here', 'old')
  renderInWorkspace(
    <Routes>
      <Route path="/p/:pageId/n/:itemId" element={<NoteEditorPage page={page} space={space} />} />
    </Routes>,
    { spaces: [space], path: itemRoute('wall', 's1') },
  )
  await act(() => notesServer.answerAll())
  for (let reads = 0; reads < 2; reads++) await act(() => tasksServer.answerAll())
  // The page "here" has no row "old", yet the title is still the bare label: absence alone does
  // not count as deletion.
  expect(await task('Paint')).toBeVisible()
  linkTo('there', 's1')
  // The note is answered before the tasks, because its new target decides which page the task is
  // looked up on.
  await act(() => notesServer.answerAll())
  await act(() => tasksServer.answerAll())
  expect(await task('Paint the wall')).toBeVisible()

  linkTo('here', 'old')
  // Changing the server's rows causes no request, so the note is marked as outdated here. `void`
  // keeps the promise from `act`, which therefore stays synchronous.
  act(() => void queryClient.invalidateQueries({ queryKey: ['notes'] }))
  for (let reads = 0; reads < 2; reads++) {
    await act(() => notesServer.answerAll())
    await act(() => tasksServer.answerAll())
  }
  // This time the note still names the same absent row after it was read again.
  expect(await task('Paint — deleted')).toBeVisible()
})
