import type { Minor } from '@/lib/money'
import { periodRange, previousRange, type Period } from '@/lib/periods'
import { totals, within, type LedgerTotals, type Transaction } from '../model'

export interface Summary extends LedgerTotals {
  /** The balance after all transactions, whatever the period. */
  balance: Minor
  /** The previous period. Null for "All time". */
  before: LedgerTotals | null
}

export function summarise(
  all: readonly Transaction[],
  openingBalance: Minor,
  period: Period,
  anchor: string,
): Summary {
  return {
    ...totals(within(all, periodRange(period, anchor))),
    balance: openingBalance + totals(all).net,
    before: period === 'all' ? null : totals(within(all, previousRange(period, anchor))),
  }
}
