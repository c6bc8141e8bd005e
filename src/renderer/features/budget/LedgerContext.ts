import { createContext } from 'react'
import { USD, type Currency } from '@/lib/money'
import type { Ledger } from './model'

interface LedgerView extends Ledger {
  currency: Currency
}

/** The cells read the ledger from here, so that a changed amount re-renders these cells only, and not all rows. */
export const LedgerContext = createContext<LedgerView>({
  balances: new Map(),
  limitsLeft: new Map(),
  currency: USD,
})
