/*
 * Two table cells show figures that are worked out elsewhere: each takes the id of a transaction,
 * looks it up in a map from LedgerContext and formats the result in the context's currency. An id
 * that the map lacks gives an empty cell, and a negative figure gets the danger colour.
 */
import { use } from 'react'
import { Empty } from '@/components/table/cells/cells'
import { cx } from '@/lib/cx'
import { formatBalance } from '@/lib/money'
import { LedgerContext } from '../LedgerContext'

const balanceStyles = (negative: boolean) =>
  cx('truncate', negative ? 'font-medium text-danger-text' : 'text-muted-foreground')

/** The account balance after a transaction. */
export function BalanceAfter({ id }: { id: string }) {
  const { balances, currency } = use(LedgerContext)
  const balance = balances.get(id)
  // The check is for undefined, not for a falsy value, because a balance of 0 must still be shown.
  if (balance === undefined) return <Empty />
  return (
    <span
      className={balanceStyles(balance < 0)}
      title="The account balance after this transaction, counting every transaction up to and including it in date order — not in the order the table is sorted."
    >
      {formatBalance(balance, currency)}
    </span>
  )
}

/** What is left of the category's limit after a transaction. */
export function LimitAfter({ id }: { id: string }) {
  const { limitsLeft, currency } = use(LedgerContext)
  const left = limitsLeft.get(id)
  if (left === undefined) return <Empty />
  return (
    <span
      className={balanceStyles(left < 0)}
      title={
        left < 0
          ? 'This transaction took the category past its monthly limit.'
          : 'What was left of this category’s monthly limit after this transaction.'
      }
    >
      {formatBalance(left, currency)}
    </span>
  )
}
