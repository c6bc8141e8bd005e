import { todayISO } from '@/lib/dates'
import { randomId } from '@/lib/ids'
import type { PropertyValues } from '@/workspace/records/types'

/** Money: a whole number of minor units, 100 to the major unit in every currency. */
export type Minor = number & { readonly unit?: 'minor' }

export type TransactionKind = 'expense' | 'income'

export interface Transaction {
  id: string
  kind: TransactionKind
  name: string
  /** A day, never a moment. */
  date: string
  /** Never negative: the kind says which way the money went. */
  amount: Minor
  categoryId: string | null
  notes: string
  createdAt: string
  properties: PropertyValues
  isSample?: boolean | undefined
}

export function toMinor(major: number): Minor {
  return Math.round(major * 100)
}

export function emptyTransaction(overrides: Partial<Transaction> = {}): Transaction {
  return {
    id: randomId('tmp-'),
    kind: 'expense',
    name: '',
    date: todayISO(),
    amount: 0,
    categoryId: null,
    notes: '',
    createdAt: new Date().toISOString(),
    properties: {},
    ...overrides,
  }
}
