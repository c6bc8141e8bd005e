/*
 * Builds the menu of a transaction row from the shared items and one of its own, which switches
 * between the two kinds. A locked row can only be opened.
 */
import { ArrowDownLeft, ArrowUpRight } from 'lucide-react'
import type { RowMenu } from '@/components/page/rows/rowMenu'
import { isIncome, otherKind, type Transaction } from './model'
import type { TransactionContext } from './table/columns'

export const transactionMenu: RowMenu<Transaction, TransactionContext> = (
  transaction,
  { locked, patch },
  items,
) => {
  if (locked) return [items.open]
  const kind = otherKind(transaction)
  return [
    items.open,
    {
      id: 'kind',
      label: `Switch to ${kind.label.toLowerCase()}`,
      icon: isIncome(transaction) ? ArrowUpRight : ArrowDownLeft,
      // The patch changes the kind alone, so the amount and the category stay.
      onSelect: () => patch(transaction.id, { kind: kind.id }, 'switch type'),
    },
    items.rename,
    items.duplicate,
    items.move,
    items.remove,
  ]
}
