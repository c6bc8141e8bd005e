/*
 * Draws six placeholder cards in a grid with the same column count, gap and card height as the
 * real wall. Both take these measures from `cardHeight.ts`, so a change there reaches the two
 * together.
 */
import { Skeleton } from '@/components/ui/Skeleton'
import { useMeasuredWidth } from '@/lib/useMeasured'
import type { NoteSettings } from '../settings'
import { cardHeight, columnsIn, GAP } from './cardHeight'

/** The widths of the titles in per cent. */
const TITLES = [40, 53, 66, 79, 52, 65]

/**
 * The title widths double as React keys, so they must stay distinct.
 */
export function NotesSkeleton({ size }: { size: NoteSettings['cardSize'] }) {
  // A width of 0 still yields one column, because `columnsIn` does not go below 1.
  const [wall, width] = useMeasuredWidth()
  return (
    <div
      ref={wall}
      aria-hidden
      className="mt-14 grid pt-3.5"
      style={{ gap: GAP, gridTemplateColumns: `repeat(${columnsIn(width, size)}, minmax(0, 1fr))` }}
    >
      {TITLES.map((title) => (
        <div
          key={title}
          className="flex flex-col gap-3 rounded-card border border-border bg-card p-4 shadow-card"
          style={{ height: cardHeight(size) }}
        >
          <Skeleton className="h-4.5 rounded-menu" style={{ width: `${title}%` }} />
          <Skeleton className="h-5 w-20 rounded-pill" />
          <Skeleton className="h-3 rounded-menu" />
          <Skeleton className="h-3 w-11/12 rounded-menu" />
          <Skeleton className="h-3 w-2/3 rounded-menu" />
        </div>
      ))}
    </div>
  )
}
