import { act, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { lazyPage } from './lazyPage'

const host = vi.fn<() => Promise<Response>>()
const wait = () => act(() => vi.advanceTimersByTimeAsync(1000))

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', host)
  host.mockReset().mockRejectedValue(new TypeError('Failed to fetch'))
})
afterEach(() => vi.useRealTimers())

it('shows code that could not be fetched at first as soon as the host responds again', async () => {
  const load = vi.fn().mockRejectedValueOnce(new TypeError('no code'))
  load.mockResolvedValue(() => <p>Here</p>)
  const { Page } = lazyPage(load)
  render(<Page />)
  await wait()
  await wait()
  expect([load.mock.calls.length, screen.queryByText('Here')]).toEqual([1, null])
  host.mockResolvedValue(new Response('<html></html>'))
  await wait()
  expect(screen.getByText('Here')).toBeVisible()
})

it('stops fetching after it has unmounted', async () => {
  const { Page } = lazyPage(() => Promise.reject(new TypeError('no code')))
  const { unmount } = render(<Page />)
  await wait()
  unmount()
  host.mockClear()
  await wait()
  expect(host).not.toHaveBeenCalled()
})
