import { expect, test, vi } from 'vitest'
import { numberFormat } from './numberFormat'

test('digits are Latin on a system that has its own', () => {
  const { NumberFormat } = Intl
  vi.spyOn(Intl, 'NumberFormat').mockImplementation(function (_, options) {
    return new NumberFormat('ar-EG', options)
  })
  // No other test has cached a format with so many decimals.
  expect(numberFormat(5).format(1234.5)).toBe('1,234.50000')
})
