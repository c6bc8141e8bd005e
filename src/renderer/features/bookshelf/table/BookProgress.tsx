/*
 * Shows a bar with a percentage if progress is known, otherwise the bare position, or an empty
 * cell if there is none.
 */
import { Empty } from '@/components/table/cells/cells'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { asPercent } from '@/lib/percent'
import { formatAmount, progressOf, type Book } from '../model'

/** The table cell that shows how far a book has been read. */
export function BookProgress({ book }: { book: Book }) {
  const { position, length, unit } = book
  const progress = progressOf(book)
  // Compares with null because a progress of 0 still gets its bar.
  if (progress === null)
    return position > 0 ? (
      <span className="truncate text-small text-muted-foreground">{formatAmount(position, unit)} in</span>
    ) : (
      <Empty />
    )
  // The tooltip needs a length, which is checked separately from the progress. The bar gets the
  // unconverted value and the text the result of `asPercent`.
  return (
    <span
      title={length ? `${formatAmount(position, unit, false)} of ${formatAmount(length, unit)}` : undefined}
      className="flex w-full items-center gap-3"
    >
      <ProgressBar
        percent={100 * progress}
        ink={book.status === 'abandoned' ? 'bg-muted-foreground/50' : undefined}
        className="flex-1"
      />
      <span className="w-9 flex-none text-right font-display text-small text-muted-foreground tabular-nums">
        {asPercent(progress)}%
      </span>
    </span>
  )
}
