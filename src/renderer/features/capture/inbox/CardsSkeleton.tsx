import { Skeleton } from '@/components/ui/Skeleton'
import { cardColumns } from './cardColumns'

/** The width of the last line of each card, in per cent. */
const LAST_LINES = [55, 72, 89, 71]

/** Shown until the captures have loaded. */
export function CardsSkeleton() {
  return (
    <div aria-hidden className={cardColumns}>
      {LAST_LINES.map((width) => (
        <div
          key={width}
          className="flex flex-col gap-3 rounded-card border border-border bg-card p-4 shadow-card"
        >
          <Skeleton className="h-4 w-2/3 rounded-menu" />
          <Skeleton className="h-3 rounded-menu" />
          <Skeleton className="h-3 rounded-menu" style={{ width: `${width}%` }} />
        </div>
      ))}
    </div>
  )
}
