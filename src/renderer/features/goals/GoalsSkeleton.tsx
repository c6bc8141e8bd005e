/*
 * Draws a placeholder card in place of the goals: a toolbar row, then one row per entry of TITLES,
 * each with a title bar above three pills. It takes no props and keeps no state.
 */
import { Skeleton } from '@/components/ui/Skeleton'

/** The widths of the titles in per cent. */
const TITLES = [30, 47, 34, 51]
/**
 * Whole Tailwind class names, because the build does not find names that are put together at run
 * time.
 */
const STEPS = ['w-16', 'w-28', 'w-24']

/** Shown until the goals are loaded. */
export function GoalsSkeleton() {
  return (
    <div aria-hidden className="overflow-hidden rounded-card border border-border bg-card shadow-card">
      <div className="flex h-13 items-center gap-3 px-3 md:h-14">
        <Skeleton className="h-8 w-28" />
        <Skeleton className="size-8" />
      </div>
      {TITLES.map((width) => (
        <div key={width} className="border-t border-border px-5 py-5">
          <Skeleton className="h-4.5 rounded-menu" style={{ width: `${width}%` }} />
          <div className="mt-4 flex gap-3">
            {STEPS.map((step) => (
              <Skeleton key={step} className={`h-7 rounded-pill ${step}`} />
            ))}
          </div>
        </div>
      ))}
    </div>
  )
}
