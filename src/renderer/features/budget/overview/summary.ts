import type { Minor } from '@/lib/money'
import { periodRange, previousRange, type Period } from '@/lib/periods'
import { totals, within, type LedgerTotals, type Transaction } from '../model'

export interface Summary extends LedgerTotals {
  /** Of the whole ledger, whatever the period. */
  balance: Minor
  /** The period before; all time has none. */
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
