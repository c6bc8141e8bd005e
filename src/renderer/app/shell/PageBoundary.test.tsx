/*
 * Checks that `PageBoundary` recovers without a click: a bad row breaks the page, the row changes
 * on the server, and the boundary's own refetch brings the page back.
 */
import { useQuery } from '@tanstack/react-query'
import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { tasks } from '@/features/tasks/data'
import { heldServer } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { PageBoundary } from './PageBoundary'

function Titles() {
  const { data = [] } = useQuery(tasks.listQuery('p'))
  // Throws during the render, as only such errors reach an error boundary.
  if (data.some(({ title }) => title === 'Bad')) throw new Error('Broken')
  return data.map(({ id, title }) => <p key={id}>{title}</p>)
}

test('a page shows itself again once the row that broke it has been mended elsewhere', async () => {
  // React logs errors that a boundary has caught, which would clutter the test output.
  vi.spyOn(console, 'error').mockReturnValue()
  const server = heldServer('/api/tasks/', 'tasks')
  server.add('Bad')
  const spaces = [aSpace('s', 'Home', [aPage('p', 'tasks', { name: 'Work' })])]
  renderInWorkspace(
    <PageBoundary>
      <Titles />
    </PageBoundary>,
    { spaces, path: '/p/p' },
  )
  await act(async () => (await server.request('GET')).answer())
  expect(screen.getByRole('heading', { name: '“Work” can’t be shown' })).toBeVisible()
  // Changes the server's row only. The query cache still holds `Bad` until the next answer.
  Object.assign(server.rows()[0] ?? {}, { title: 'Good' })
  await act(() => server.answerAll())
  expect(await screen.findByText('Good')).toBeVisible()
})
