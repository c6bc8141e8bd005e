import { vi } from 'vitest'
import * as numbers from '@/lib/numberFormat'

/** For the rest of the test, the system writes numbers as people do there. */
export function writeNumbersAs(locale: string): void {
  vi.spyOn(numbers, 'numberFormat').mockImplementation(
    (digits) =>
      new Intl.NumberFormat(locale, { minimumFractionDigits: digits, maximumFractionDigits: digits }),
  )
}
