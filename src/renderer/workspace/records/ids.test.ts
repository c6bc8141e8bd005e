import { expect, test } from 'vitest'
import { createRowIds } from './ids'

test('a row is found by every id that it ever had, and keeps the key under which it first showed', () => {
  const ids = createRowIds()
  ids.rename([['tmp-1', 's1']])
  ids.rename([['s1', 's2']])
  expect(['tmp-1', 's1', 's2'].map(ids.current)).toEqual(['s2', 's2', 's2'])
  expect(ids.key('s2')).toBe('tmp-1')
})

test('rows that have changed their ids with each other are still told apart', () => {
  const ids = createRowIds()
  ids.rename([
    ['a', 'b'],
    ['b', 'a'],
  ])
  expect(['a', 'b'].map(ids.current)).toEqual(['a', 'b'])
  expect(['a', 'b'].map(ids.key)).toEqual(['b', 'a'])
})
