/*
 * Checks the alert that covers the window while the server is down: its texts, its polling, the
 * focus it gives back, and the session check before it closes. The tests drive it through
 * noteStatus, which changes a status that they all share, while a stubbed fetch plays the server
 * and a fake auth context supplies the sign-in state and recheck.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AuthContext, type AuthValue } from '@/lib/server/auth'
import { markAvailable, noteStatus } from '@/lib/server/serverStatus'
import { POLL_MS, UnavailableScreen } from './UnavailableScreen'

const fakeServer = vi.fn<(address: string) => Promise<Response>>()
const recheck = vi.fn(() => Promise.resolve(false))
const queries = new QueryClient()

function open(status: AuthValue['status'] = 'signed-in') {
  render(
    <QueryClientProvider client={queries}>
      <AuthContext value={{ status, recheck } as unknown as AuthValue}>
        <UnavailableScreen />
      </AuthContext>
    </QueryClientProvider>,
  )
}
/**
 * Advances the fake clock inside act, so that the promises started by a timer and the renders they
 * cause are done before the next expectation.
 */
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

beforeEach(() => {
  // By default a check finds the server back; a test queues other answers ahead of this one.
  fakeServer.mockReset().mockResolvedValue(new Response(null, { status: 200 }))
  recheck.mockClear()
  vi.stubGlobal('fetch', fakeServer)
})
afterEach(() => {
  // The status outlives a test, so the next one would start with the alert open.
  markAvailable()
  vi.useRealTimers()
})

it('appears only while the server is down, and shows the message of the server', () => {
  open()
  expect(screen.queryByRole('alertdialog')).toBeNull()
  act(() => noteStatus(502, null))
  expect(screen.getByRole('alertdialog', { name: 'Nuvra can’t reach its server' })).toBeVisible()
  act(() => noteStatus(503, { code: 'maintenance', detail: 'Back at nine.' }))
  const alert = screen.getByRole('alertdialog', { name: 'Nuvra is taking a short break' })
  expect(alert).toHaveAccessibleDescription('Back at nine.')
})

it('checks at intervals whether the server is back', async () => {
  vi.useFakeTimers()
  open()
  act(() => noteStatus(503, null))
  const refetch = vi.spyOn(queries, 'invalidateQueries')
  await wait(POLL_MS - 1)
  expect(fakeServer).not.toHaveBeenCalled()
  // Three checks follow: no network, a 504 without JSON, then the default 200. Only the last
  // closes the alert.
  fakeServer.mockRejectedValueOnce(new TypeError('no network'))
  await wait(1)
  fakeServer.mockResolvedValueOnce(new Response('<html>', { status: 504 }))
  await wait(POLL_MS)
  expect(screen.getByRole('alertdialog')).toBeVisible()
  await wait(POLL_MS)
  expect(fakeServer).toHaveBeenCalledTimes(3)
  expect(screen.queryByRole('alertdialog')).toBeNull()
  expect(refetch).toHaveBeenCalledOnce()
  expect(recheck).not.toHaveBeenCalled()
})

it('returns the focus to the field that it has covered', async () => {
  render(<input aria-label="Name" />)
  open()
  screen.getByRole('textbox').focus()
  act(() => noteStatus(503, null))
  await waitFor(() => expect(screen.getByRole('button', { name: 'Try again' })).toHaveFocus())
  await userEvent.keyboard('{Enter}')
  await waitFor(() => expect(screen.getByRole('textbox')).toHaveFocus())
})

it('for a signed-out user, reads the stored session again before it closes', async () => {
  open('signed-out')
  act(() => noteStatus(503, null))
  // A failed expectation in here rejects the check before markAvailable, so the alert would stay
  // and the last line fail too.
  recheck.mockImplementation(() => {
    expect(screen.getByRole('alertdialog')).toBeVisible()
    return Promise.resolve(true)
  })
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }))
  expect(recheck).toHaveBeenCalledOnce()
  expect(screen.queryByRole('alertdialog')).toBeNull()
})
