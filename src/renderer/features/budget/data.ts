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
})
