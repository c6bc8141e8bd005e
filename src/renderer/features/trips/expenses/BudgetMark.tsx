import { ClipboardList } from 'lucide-react'
import { transactions } from '@/features/budget/data'
import { useLinkedRow } from '@/features/links/linkedRow'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { ExpenseLink } from './expenseTransactions'

/** Marks an expense that has a transaction on a Budget page. */
export function BudgetMark({ transactionId, budgetPageId }: ExpenseLink) {
  const { resolvePage } = useSpaces()
  // The rows of a deleted page are still cached, so the page must be checked as well.
  const pageId = budgetPageId && resolvePage(budgetPageId) ? budgetPageId : null
  const { state } = useLinkedRow(transactions, pageId, transactionId)
  if (!pageId || state !== 'live') return null
  return (
    <span role="img" aria-label="Also on the Budget page" title="Also on the Budget page">
      <ClipboardList className="size-4" />
    </span>
  )
}
