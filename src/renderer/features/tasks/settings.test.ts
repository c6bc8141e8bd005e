import { expect, test } from 'vitest'
import { propertyId } from '@/lib/slug'
import { DEFAULT_SETTINGS, load, SEED_TAGS, tagId, tagMeta } from './settings'

test('whatever is stored becomes a whole record', () => {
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
  expect(load({ tags: [] }).tags).toEqual([])
})

test('a name gives its id, so a tag that is added again finds its tasks', () => {
  expect(tagId(' Car repairs! ', SEED_TAGS)).toBe('car-repairs')
  expect(['仕事', 'Кот №2', 'नमस्ते', 'Gro\u0308ße'].map((label) => tagId(label, []))).toEqual([
    '仕事',
    'кот-2',
    'नमस्ते',
    'größe',
  ])
  for (const label of ['!?', '❤️']) expect(tagId(label, [])).toMatch(/^tag-[0-9a-z]{5}$/)
  expect(propertyId('Cost', [{ id: 'cost' }, { id: 'cost-2' }])).toBe('cost-3')
  expect(tagMeta(DEFAULT_SETTINGS.tags, 'gone')).toEqual({ id: 'gone', label: 'gone', color: 'grey' })
})
