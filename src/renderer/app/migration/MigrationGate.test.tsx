/*
 * Follows the user through the whole migration: a first attempt that fails, a second that
 * succeeds, and a later start that goes straight to the workspace.
 */
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { newAccount, serve } from '../../../../test/renderer/accountServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { MigrationGate } from './MigrationGate'
// Loading it while the test runs could take too long on a busy machine.
import './MigrationScreen'

const open = () => renderInWorkspace(<MigrationGate>The workspace</MigrationGate>)

test('opens the workspace only after it has been copied, here at the second attempt', async () => {
  localStorage.setItem('nuvra:spaces', JSON.stringify([aSpace('a', 'Home', [aPage('b', 'calendar')])]))
  localStorage.setItem(
    'nuvra:mock:quick-capture',
    '[{"id":"c","body":"Call","createdAt":"2026-03-01T08:00"}]',
  )
  const server = serve(newAccount())
  // Disturbs only the creation of pages, so the first attempt stops partway.
  server.disturb((request) => (request.startsWith('POST /api/pages/') ? 'lost' : undefined))

  const { user, queries, unmount } = open()
  await user.click(await screen.findByRole('button', { name: 'Copy it over' }))
  expect(await screen.findByRole('alert')).toHaveTextContent(
    'That did not finish: Could not reach the server. Check your connection. Nothing was lost — trying again picks up where it stopped.',
  )
  expect(screen.queryByText('The workspace')).toBeNull()

  server.disturb(() => undefined)
  // Spied on only from here, so that just the second attempt counts.
  const refreshed = vi.spyOn(queries, 'invalidateQueries')
  await user.click(screen.getByRole('button', { name: 'Try again' }))
  // The one entry is the capture stored above.
  expect(await screen.findByText(/^1 space, 1 page and 1 entry copied\./)).toBeVisible()
  // Called without a filter, which covers all queries and not just those of the spaces.
  expect(refreshed).toHaveBeenCalledWith()
  await user.click(screen.getByRole('button', { name: 'Open Nuvra' }))
  expect(screen.getByText('The workspace')).toBeVisible()

  // The gate decides when it is mounted. Mounting it again proves that the finished copy was
  // recorded in local storage and not just in the state of the component.
  unmount()
  open()
  expect(screen.getByText('The workspace')).toBeVisible()
})
