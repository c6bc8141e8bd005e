/*
 * Takes refused changes from the mutation to the dialog and its buttons. Each test loads a task
 * list from a held server, sends an update, has the server refuse it and then checks what the
 * dialog offers and what its buttons leave behind.
 */
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { tasks } from '@/features/tasks/data'
import { queryClient } from '@/lib/queryClient'
import { heldServer } from '../../../../../test/renderer/heldServer'
import { renderInWorkspace } from '../../../../../test/renderer/render'
import { RefusedChanges } from './RefusedChanges'

test('names the row, lets the user copy the text, and offers to retry only what may still succeed', async () => {
  const server = heldServer('/api/tasks/', 'tasks')
  server.add('Paint', 'Call')
  const { user } = renderInWorkspace(<RefusedChanges />)
  void queryClient.query(tasks.listQuery('p'))
  await server.answerAll()
  const { update } = tasks.page('p')
  update.mutate({ id: 's1', patch: { notes: 'Blue\nor green' } })
  await (await server.request('PATCH')).refuse(400)
  await server.answerAll()
  // The name and the reason are adjacent spans, so their text joins without a space; “No” is the
  // start of the reason.
  expect(await screen.findByRole('dialog', { name: 'Your change could not be saved' })).toHaveTextContent(
    '“Paint”No',
  )
  expect(screen.queryByRole('button', { name: 'Try again' })).toBeNull()
  const copy = vi.spyOn(navigator.clipboard, 'writeText')
  await user.click(screen.getByRole('button', { name: 'Copy the text' }))
  expect(copy).toHaveBeenCalledWith('Blue\nor green')

  // Unlike the 400 above, this refusal allows a retry. Both changes are now listed, and one that
  // can be retried is enough to show the button.
  update.mutate({ id: 's2', patch: { status: 'done' } })
  await (await server.request('PATCH')).refuse()
  await server.answerAll()
  await user.click(await screen.findByRole('button', { name: 'Try again' }))
  await server.answerAll()
  expect(server.rows()).toMatchObject([{ title: 'Paint' }, { title: 'Call', status: 'done' }])
  // The retry has saved only the change to s2. The one to s1 is still listed, so the title is in
  // the singular.
  expect(screen.getByRole('dialog')).toHaveTextContent('Your change could not be saved')
  await user.click(screen.getByRole('button', { name: 'Discard' }))
  expect(screen.queryByRole('dialog')).toBeNull()
})

test('discarding a change to a deleted row drops its draft, but not that of a linked row', async () => {
  const server = heldServer('/api/tasks/', 'tasks')
  server.add('Paint')
  const draft = { notes: { text: 'Half a sent', over: '' } }
  // The keys have the form that useDraft gives its tab state: the name of the records, “draft” and
  // the id of the row.
  localStorage.setItem('nuvra:drafts', JSON.stringify({ 'tasks:draft:s1': draft, 'goals:draft:g1': draft }))
  const { user } = renderInWorkspace(<RefusedChanges />)
  void queryClient.query(tasks.listQuery('q'))
  await server.answerAll()
  // The patch mentions g1 too, but only the draft of the changed row s1 may be dropped.
  tasks.page('q').update.mutate({ id: 's1', patch: { goalId: 'g1' } })
  await (await server.request('PATCH')).refuse(400)
  await server.answerAll()
  await user.click(await screen.findByRole('button', { name: 'Discard' }))
  expect(JSON.parse(localStorage.getItem('nuvra:drafts') ?? '')).toEqual({ 'goals:draft:g1': draft })
})
