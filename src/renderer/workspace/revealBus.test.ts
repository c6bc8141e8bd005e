/*
 * Tests how staged requests reach pages, with `openPage` rendering the two hooks as a page would
 * and fake timers moving the clock around the one-minute limit.
 */
import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { stageHandoff, stageReveal, takeReveal, useHandoff, useReveal } from './revealBus'

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  // Pending requests live in module state and outlast a test. The clock has to pass the limit
  // before real timers return; the take then drops a leftover reveal, whichever page it was for.
  vi.advanceTimersByTime(61_000)
  takeReveal('any')
  vi.useRealTimers()
})

/** Opens a page that accepts both kinds of requests. */
function openPage(pageId: string, ready = true) {
  const taken: unknown[] = []
  const page = renderHook(
    (isReady: boolean) => {
      useReveal(pageId, isReady, (rowId) => taken.push(rowId))
      useHandoff(pageId, isReady, ({ fields }) => taken.push(fields))
    },
    { initialProps: ready },
  )
  return { taken, ...page }
}

it('a request reaches an open page at once, and only once', () => {
  const { taken } = openPage('p')
  stageReveal('p', 'r1')
  stageHandoff('p', { title: 'Milk' })
  stageReveal('other', 'r2')
  expect(taken).toEqual(['r1', { title: 'Milk' }])
  expect(openPage('p').taken).toEqual([])
})

it('a request waits until the rows of its page are loaded', () => {
  stageReveal('p', 'r1')
  const { taken, rerender } = openPage('p', false)
  // 59 seconds is just within the limit of 60, so the request is still there when the page becomes
  // ready.
  vi.advanceTimersByTime(59_000)
  expect(taken).toEqual([])
  rerender(true)
  expect(taken).toEqual(['r1'])
})

it('a request expires after a minute', () => {
  stageReveal('p', 'r1')
  vi.advanceTimersByTime(61_000)
  expect(openPage('p').taken).toEqual([])
})

it('only the latest request of each kind is kept', () => {
  stageReveal('p', 'r1')
  stageReveal('q', 'r2')
  expect([openPage('p').taken, openPage('q').taken]).toEqual([[], ['r2']])
})
