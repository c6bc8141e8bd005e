import { todayISO } from '@/lib/dates'
import { useRows } from '@/workspace/records/hooks'
import { createRecords } from '@/workspace/records/records'
import { asId, or, orMap, orNull, orWords, wireForm } from '@/workspace/records/wire/wireForm'
import type { Transaction } from './model'
import { clearFirstLimits } from './settings'

const form = wireForm<Transaction>(
  (set) => {
    set('kind', 'kind')
    set('name', 'name')
    set('date', 'date')
    set('amount_minor', 'amount')
    set('category', 'categoryId', orNull)
    set('notes', 'notes', orWords)
    set('properties', 'properties', orMap)
  },
  (wire) => ({
    id: asId(wire.id),
    kind: wire.kind as Transaction['kind'],
    name: or(wire.name, ''),
    date: wire.date as string,
    // No sum over the ledger may meet a missing value or a text.
    amount: Number(wire.amount_minor) || 0,
    categoryId: or(wire.category, null),
    notes: or(wire.notes, ''),
    createdAt: or(wire.created_at, ''),
    properties: or(wire.properties, {}),
    isSample: or(wire.is_sample, false),
  }),
)

export const transactions = createRecords<Transaction>({
  ...form,
  name: 'budget',
  linksTo: [],
  key: 'budget',
  path: '/api/budget/transactions/',
  bulkKey: 'transactions',
  noun: 'transaction',
  clearRest: clearFirstLimits,
  prefix: 'b-',
  samples: async () =>
    (await import('@samples/transactions')).sampleTransactions(todayISO()).map(form.fromWire),
})

export const useTransactions = (pageId: string | null | undefined) => useRows(transactions, pageId)
export const useCreateTransaction = (pageId: string) => transactions.page(pageId).create
export const useUpdateTransaction = (pageId: string) => transactions.page(pageId).update
export const useDeleteTransaction = (pageId: string) => transactions.page(pageId).delete
export const useReplaceTransactions = (pageId: string) => transactions.page(pageId).replace
export const useMoveTransaction = (pageId: string) => transactions.page(pageId).move
export const fetchSampleTransactions = transactions.sample
export const resetTransactionsData = transactions.reset
export const copyTransactionsData = transactions.copy
