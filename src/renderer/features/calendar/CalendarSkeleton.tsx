/*
 * Draws a placeholder of two header blocks and three rows of seven cells, hidden from screen
 * readers, with columns that fade from opacity 1 to 0.52.
 */
import { Skeleton } from '@/components/ui/Skeleton'

export function CalendarSkeleton() {
  return (
    <div aria-hidden>
      <div className="mb-3 flex justify-between">
        <Skeleton className="h-8 w-56" />
        <Skeleton className="h-8 w-28" />
      </div>
      <div className="grid grid-cols-7 gap-3 rounded-card border border-border bg-card p-4">
        {Array.from({ length: 21 }, (_, cell) => (
          <div key={cell} style={{ opacity: 1 - (cell % 7) * 0.08 }}>
            <Skeleton className="h-24" />
          </div>
        ))}
      </div>
    </div>
  )
}
