/*
 * Defines the collection of transactions that the budget page works on. A wire form translates
 * their fields, and createRecords combines it with the API path and the handlers that tie
 * transactions to the budget settings.
 */
import { byNames } from '@/workspace/records/byNames'
import { createRecords } from '@/workspace/records/records'
import { field, ownProperties, picked, text, wireForm, words } from '@/workspace/records/wire/wireForm'
import type { Transaction } from './model'
import { clearDefaultLimits, readBudgetSettings, restoreDefaultLimits } from './settings'

/**
 * Keys are the names used in the app and strings those on the wire: `amount` travels as
 * amount_minor.
 */
const form = wireForm<Transaction>({
  kind: field('kind', 'expense'),
  name: text('name'),
  date: picked('date', ''),
  amount: field('amount_minor', 0),
  categoryId: picked('category', null),
  notes: words('notes'),
  properties: ownProperties,
})

export const transactions = createRecords<Transaction>({
  ...form,
  name: 'budget',
  linksTo: [],
  key: 'budget',
  path: '/api/budget/transactions/',
  bulkKey: 'transactions',
  noun: 'transaction',
  remapIds: byNames(readBudgetSettings, 'categoryId', 'categories'),
  clearOtherExamples: clearDefaultLimits,
  restoreOtherExamples: restoreDefaultLimits,
})
