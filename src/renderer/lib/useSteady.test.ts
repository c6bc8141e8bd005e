/*
 * Follows one object from `useSteady` through several renders, to check that it is kept while only
 * functions change and that they never go stale.
 */
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useSteady } from './useSteady'

test('functions call the latest ones, also during the render in which a value changes', () => {
  const { result, rerender } = renderHook(
    ({ locked, word }) => {
      const steady = useSteady({ locked, menu: () => `${word} ${locked}` })
      return { steady, drawn: steady.menu() }
    },
    { initialProps: { locked: false, word: 'a' } },
  )
  const first = result.current.steady
  rerender({ locked: false, word: 'b' })
  expect(result.current.steady).toBe(first)
  expect(first.menu()).toBe('b false')
  rerender({ locked: true, word: 'c' })
  expect(result.current.drawn).toBe('c true')
  // `first` was replaced when `locked` changed, yet it must still reach the newest `menu`, as
  // callers may hold on to it.
  rerender({ locked: true, word: 'd' })
  expect([first.menu(), result.current.steady.menu()]).toEqual(['d true', 'd true'])
})
