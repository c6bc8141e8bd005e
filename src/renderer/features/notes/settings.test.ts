/*
 * Checks that loading keeps usable stored settings and fills in the defaults for the rest.
 */
import { expect, test } from 'vitest'
import { DEFAULT_SETTINGS, load } from './settings'

test('missing or invalid settings are replaced by their defaults', () => {
  expect([undefined, null, 'x', [1]].map(load)).toEqual(Array(4).fill(DEFAULT_SETTINGS))
  expect(load({ cardSize: 'large', tags: 'ideas', defaults: {} })).toEqual({
    ...DEFAULT_SETTINGS,
    cardSize: 'large',
  })
  // An empty list is valid, so deleted categories do not come back.
  expect(load({ tags: [] }).tags).toEqual([])
})
