/*
 * Runs `useToday` on a fake clock that starts 90 seconds before midnight, and checks both ways in
 * which the day can change: by timer and by a window event.
 */
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useToday } from './useToday'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 8, 23, 58, 30) }))
afterEach(() => void vi.useRealTimers())

it('changes at midnight, in all components at once', () => {
  const hooks = [renderHook(useToday), renderHook(useToday)]
  const days = () => hooks.map(({ result }) => result.current)
  act(() => void vi.advanceTimersByTime(89_000))
  expect(days()).toEqual(['2026-03-08', '2026-03-08'])
  // The first timer is capped at 60 s and the next takes the remaining 30 s, so the day changes at
  // 90 s, between 89 and 90.1.
  act(() => void vi.advanceTimersByTime(1_100))
  expect(days()).toEqual(['2026-03-09', '2026-03-09'])
})

it('updates after sleep, although no timer has run', () => {
  const { result } = renderHook(useToday)
  // This moves the clock without running timers, as sleep does.
  vi.setSystemTime(new Date(2026, 2, 11, 7))
  act(() => void dispatchEvent(new Event('focus')))
  expect(result.current).toBe('2026-03-11')
})
