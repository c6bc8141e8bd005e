/*
 * Draws three tiles above a placeholder table, in the order of the loaded page, and hides them
 * from screen readers with aria-hidden.
 */
import { Skeleton } from '@/components/ui/Skeleton'
import { TableSkeleton } from '@/components/table/TableSkeleton'

/** Shown until the transactions are loaded. */
export function BudgetSkeleton() {
  return (
    <div aria-hidden className="@container flex flex-col gap-4">
      <div className="grid gap-3.5 @lg:grid-cols-3">
        {[0, 1, 2].map((tile) => (
          <Skeleton key={tile} className="h-37 rounded-card" />
        ))}
      </div>
      <TableSkeleton />
    </div>
  )
}
