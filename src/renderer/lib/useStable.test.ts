/*
 * Renders one component five times with changing values, to check when `useStable` keeps its
 * object and which functions that object calls.
 */
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useStable } from './useStable'

test('functions call the latest ones, also during the render in which a value changes', () => {
  const { result, rerender } = renderHook(
    ({ locked, word }) => {
      const stable = useStable({ locked, menu: () => `${word} ${locked}` })
      return { stable, rendered: stable.menu() }
    },
    { initialProps: { locked: false, word: 'a' } },
  )
  const first = result.current.stable
  rerender({ locked: false, word: 'b' })
  expect(result.current.stable).toBe(first)
  expect(first.menu()).toBe('b false')
  // `locked` differs, so a new object is made, and its `menu` is called before the layout effect
  // has stored the new functions.
  rerender({ locked: true, word: 'c' })
  expect(result.current.rendered).toBe('c true')
  rerender({ locked: true, word: 'd' })
  expect([first.menu(), result.current.stable.menu()]).toEqual(['d true', 'd true'])
})
