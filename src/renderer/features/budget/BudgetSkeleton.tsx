import { Skeleton } from '@/components/ui/Skeleton'
import { TableSkeleton } from '@/components/table/TableSkeleton'

/** Stands in the place of tiles and ledger until the transactions have arrived. */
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
