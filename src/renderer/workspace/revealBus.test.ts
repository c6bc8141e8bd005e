import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { stageHandoff, stageReveal, takeReveal, useHandoff, useReveal } from './revealBus'

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  vi.advanceTimersByTime(61_000)
  takeReveal('any')
  vi.useRealTimers()
})

/** A page that takes both kinds of request. */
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

it('reaches an open page at once, and each request once', () => {
  const { taken } = openPage('p')
  stageReveal('p', 'r1')
  stageHandoff('p', { title: 'Milk' })
  stageReveal('other', 'r2')
  expect(taken).toEqual(['r1', { title: 'Milk' }])
  expect(openPage('p').taken).toEqual([])
})

it('waits for the rows of a page that is still loading', () => {
  stageReveal('p', 'r1')
  const { taken, rerender } = openPage('p', false)
  vi.advanceTimersByTime(59_000)
  expect(taken).toEqual([])
  rerender(true)
  expect(taken).toEqual(['r1'])
})

it('lapses after a minute', () => {
  stageReveal('p', 'r1')
  vi.advanceTimersByTime(61_000)
  expect(openPage('p').taken).toEqual([])
})

it('keeps only the latest request of a kind', () => {
  stageReveal('p', 'r1')
  stageReveal('q', 'r2')
  expect([openPage('p').taken, openPage('q').taken]).toEqual([[], ['r2']])
})
