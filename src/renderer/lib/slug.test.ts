import { expect, test } from 'vitest'
import { propertyId, vocabularyId } from './slug'

test('makes ids from names, so a value that is added again gets the same id', () => {
  expect(vocabularyId(' Car repairs! ', [], 'tag')).toBe('car-repairs')
  expect(['仕事', 'Кот №2', 'नमस्ते', 'Gro\u0308ße'].map((label) => vocabularyId(label, [], 'tag'))).toEqual([
    '仕事',
    'кот-2',
    'नमस्ते',
    'größe',
  ])
  for (const label of ['!?', '❤️']) expect(vocabularyId(label, [], 'tag')).toMatch(/^tag-[0-9a-z]{5}$/)
  expect(propertyId('Cost', [{ id: 'cost' }, { id: 'cost-2' }])).toBe('cost-3')
})
