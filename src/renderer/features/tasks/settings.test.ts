/*
 * Checks that `load` turns missing, malformed or partial stored values into complete settings.
 */
import { expect, test } from 'vitest'
import { DEFAULT_SETTINGS, load } from './settings'

test('any stored value is completed to valid settings', () => {
  expect([undefined, null, 'x', [1]].map(load)).toEqual(Array(4).fill(DEFAULT_SETTINGS))

  const settings = load({
    columns: { priority: false },
    columnOrder: 'name',
    properties: null,
    tags: null,
    defaults: { priority: 'high' },
    sinkCompleted: false,
  })
  expect(settings).toEqual({
    ...DEFAULT_SETTINGS,
    columns: { ...DEFAULT_SETTINGS.columns, priority: false },
    defaults: { priority: 'high', status: 'todo', tags: [] },
    sinkCompleted: false,
  })
  // An empty list counts as a choice and is kept, whereas the null above falls back to the default
  // tags.
  expect(load({ tags: [] }).tags).toEqual([])
})
