import { ClipboardList } from 'lucide-react'
import { transactions } from '@/features/budget/data'
import { useLinkedRow } from '@/features/links/linkedRow'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { ExpenseLink } from './mirror'

/** Stands beside an expense whose transaction exists. */
export function BudgetMark({ transactionId, budgetPageId }: ExpenseLink) {
  const { resolvePage } = useSpaces()
  // What is known of a deleted page's rows is still there.
  const pageId = budgetPageId && resolvePage(budgetPageId) ? budgetPageId : null
  const { state } = useLinkedRow(transactions, pageId, transactionId)
  if (!pageId || state !== 'live') return null
  return (
    <span role="img" aria-label="Also on the Budget page" title="Also on the Budget page">
      <ClipboardList className="size-4" />
    </span>
  )
}
