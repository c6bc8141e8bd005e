/*
 * Imitates the toolbar and the grid of `ShelfView`, with the same minimum width and gap as the
 * real cards.
 */
import { Skeleton } from '@/components/ui/Skeleton'
import { CARD_MIN, GAP } from './sizes'

/** The width of each title, in per cent. */
const TITLES = [60, 73, 86, 64, 77, 90, 68, 81]

/** Shown until the books have loaded. */
export function ShelfSkeleton() {
  // The title widths also serve as keys, so they must be distinct. The lower bar is half as wide:
  // 60 gives 30%.
  return (
    <div aria-hidden>
      <div className="h-14 border-b border-border" />
      <div
        className="mt-4 grid"
        style={{ gap: GAP, gridTemplateColumns: `repeat(auto-fill, minmax(min(${CARD_MIN}px, 100%), 1fr))` }}
      >
        {TITLES.map((title) => (
          <div key={title}>
            <Skeleton className="aspect-2/3 rounded-control" />
            <Skeleton className="mt-3 h-3.5 rounded-menu" style={{ width: `${title}%` }} />
            <Skeleton className="mt-2 h-3 rounded-menu" style={{ width: `${title / 2}%` }} />
          </div>
        ))}
      </div>
    </div>
  )
}
