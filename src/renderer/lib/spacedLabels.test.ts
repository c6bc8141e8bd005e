import { expect, test } from 'vitest'
import { spacedLabels } from './spacedLabels'

test('shows every nth label and the last one, without an overlap', () => {
  const days = ['1 May', '2 May', '3 May', '4 May', '5 May', '6 May']
  expect(spacedLabels(days, 2, 300)).toEqual(['1 May', null, '3 May', null, '5 May', '6 May'])
  expect(spacedLabels(days, 2, 150)).toEqual(['1 May', null, '3 May', null, null, '6 May'])
  expect(spacedLabels(['1 May'], 1, 150)).toEqual(['1 May'])
})
