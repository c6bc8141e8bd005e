/*
 * Counts the refetches in stretches of simulated time.
 */
import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => void vi.useRealTimers())

test('a visible window refetches at midnight, after sleep and when the network returns, but not otherwise', async () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 8, 23, 50) })
  // The module must read the faked time when it loads.
  vi.resetModules()
  const { queryClient, watchClock } = await import('./queryClient')
  watchClock()
  const read = vi.spyOn(queryClient, 'invalidateQueries')
  const reads = (minutes: number) => {
    read.mockClear()
    // The extra two seconds cover the refetch delay.
    vi.advanceTimersByTime(minutes * 60_000 + 2000)
    return read.mock.calls.length
  }
  expect(reads(8)).toBe(0)
  expect(reads(4)).toBe(1)
  // Imitates sleep: the clock jumps, but no timer runs.
  vi.setSystemTime(new Date(2026, 2, 9, 7))
  expect(reads(2)).toBe(1)
  expect(reads(60)).toBe(0)
  dispatchEvent(new Event('online'))
  expect(reads(1)).toBe(1)
})
