/*
 * Checks that the ids given by the server still lead to the right row, with its key unchanged.
 */
import { expect, test } from 'vitest'
import { createRowIds } from './ids'

test('finds a row by every id that it has had, and keeps the first one as its key', () => {
  const ids = createRowIds()
  ids.rename([['tmp-1', 's1']])
  ids.rename([['s1', 's2']])
  expect(['tmp-1', 's1', 's2'].map(ids.current)).toEqual(['s2', 's2', 's2'])
  expect(ids.key('s2')).toBe('tmp-1')
})

// The row now called a began as b, so its key is b.
test('tells two rows apart that have swapped their ids', () => {
  const ids = createRowIds()
  ids.rename([
    ['a', 'b'],
    ['b', 'a'],
  ])
  expect(['a', 'b'].map(ids.current)).toEqual(['a', 'b'])
  expect(['a', 'b'].map(ids.key)).toEqual(['b', 'a'])
})
