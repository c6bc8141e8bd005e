import { createContext } from 'react'
import { USD, type Currency } from '@/lib/money'
import type { Ledger } from './model'

interface LedgerView extends Ledger {
  currency: Currency
}

/** Read by the cells that show it, so that an edited amount redraws these and no whole rows. */
export const LedgerContext = createContext<LedgerView>({
  balances: new Map(),
  limitsLeft: new Map(),
  currency: USD,
})
