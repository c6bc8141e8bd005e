import { vi } from 'vitest'
import * as numbers from '@/lib/numberFormat'

/** Formats numbers as in this locale, until the end of the test. */
export function writeNumbersAs(locale: string): void {
  vi.spyOn(numbers, 'numberFormat').mockImplementation(
    (digits) =>
      new Intl.NumberFormat(locale, { minimumFractionDigits: digits, maximumFractionDigits: digits }),
  )
}
