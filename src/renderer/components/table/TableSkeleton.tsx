import { Skeleton } from '@/components/ui/Skeleton'

/** The widths of the names, in per cent. */
const NAMES = [28, 41, 54, 33, 46, 59]

/** Shown until the rows of a table are loaded. */
export function TableSkeleton() {
  return (
    <div aria-hidden className="overflow-hidden rounded-card border border-border bg-card shadow-card">
      <div className="flex h-13 items-center gap-3 px-3 md:h-14">
        <Skeleton className="h-8 w-28" />
        <Skeleton className="size-8" />
      </div>
      {NAMES.map((width) => (
        <div key={width} className="flex h-13 items-center gap-4 border-t border-border px-3.5">
          <Skeleton className="size-4 rounded-check" />
          <Skeleton className="h-3.5 rounded-menu" style={{ width: `${width}%` }} />
          <Skeleton className="ml-auto h-5 w-20 rounded-pill" />
        </div>
      ))}
    </div>
  )
}
