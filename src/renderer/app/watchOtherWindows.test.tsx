/*
 * Checks that a list is read again if a change from another window arrives during a read that
 * began too early to include it. The server handles the first read before B is added, but its
 * answer is held back until after the storage event.
 */
import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { tasks } from '@/features/tasks/data'
import { useRows } from '@/workspace/records/hooks'
import { heldServer } from '../../../test/renderer/heldServer'
import { renderInWorkspace } from '../../../test/renderer/render'
import { watchOtherWindows } from './watchOtherWindows'

function Titles() {
  return useRows(tasks, 'p').data?.map(({ id, title }) => <p key={id}>{title}</p>)
}

test('a list shows what another window has sent while this window was reading the list', async () => {
  const server = heldServer('/api/tasks/', 'tasks')
  server.add('A')
  vi.useFakeTimers()
  const stop = watchOtherWindows()
  renderInWorkspace(<Titles />)
  const read = await server.request('GET')
  read.handle()
  server.add('B')
  // The list is a query key as JSON text. Browsers send storage events only to other windows, so
  // the test dispatches one itself; the null says that the entry was removed.
  const oldValue = JSON.stringify({ id: 'x', list: '["tasks","p"]', window: 'other' })
  dispatchEvent(new StorageEvent('storage', { key: 'nuvra:unsent-changes:x', oldValue, newValue: null }))
  await act(() => vi.advanceTimersByTimeAsync(1000))
  await act(() => read.answer())
  await act(() => server.answerAll())
  expect(screen.getAllByText(/^[AB]$/).map(({ textContent }) => textContent)).toEqual(['A', 'B'])
  stop()
})
