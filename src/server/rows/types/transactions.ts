/*
 * Describes the rows of budget pages by path, samples and writable fields alone. Amounts have
 * their own field kind, `minorUnits`, instead of a plain number.
 */
import { sampleTransactions } from '../../../../samples/transactions.ts'
import { longText, minorUnits, record, text, textOrNull } from '../fields.ts'
import type { RowType } from '../type.ts'

export const transactions: RowType = {
  name: 'budget',
  path: '/api/budget/transactions/',
  list: 'transactions',
  samples: sampleTransactions,
  fields: {
    kind: text('expense'),
    name: text(),
    date: text(),
    amount_minor: minorUnits(),
    category: textOrNull(),
    notes: longText(),
    properties: record(),
  },
}
