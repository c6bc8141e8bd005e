/*
 * Lays out a single book with its cover, details, progress and a button to log reading. It keeps
 * no state and writes nothing: the book comes in through the props, and a click is handed back
 * through `onLog`. Missing details either get a fallback text, as with the title and author, or
 * are left out, as with the start date.
 */
import { CalendarDays, Plus } from 'lucide-react'
import { Button } from '@/components/ui/Button'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { formatAmount, progressOf, type Book } from '@/features/bookshelf/model'
import { BookCover, EbookLink } from '@/features/bookshelf/parts'
import { formatDayDate } from '@/lib/dates'
import { asPercent } from '@/lib/percent'

interface CurrentBookProps {
  book: Book
  /**
   * Disables the log button and explains why in its tooltip. The e-book link stays usable.
   */
  locked: boolean
  onLog: () => void
}

/** One book with its cover and its progress. */
export function CurrentBook({ book, locked, onLog }: CurrentBookProps) {
  const { title, author, link, dateStarted, position, length, unit } = book
  // Null means that no share can be given. The “of” part and the bar are then left out and the
  // text reads “length not set”, while the position is still shown. The checks compare with null
  // because 0 is a real value: a book at 0 keeps its bar and shows a percentage. A progress of
  // 0.25 sets the bar to 25.
  const progress = progressOf(book)
  return (
    <div className="my-auto flex gap-5 group-data-narrow/card:gap-4">
      <BookCover
        book={book}
        className="w-32 self-start group-data-narrow/card:w-26"
        rounded="rounded-control"
      />
      <div className="flex min-w-0 flex-1 flex-col">
        <div className="flex items-start gap-1.5">
          <h3 dir="auto" className="line-clamp-2 min-w-0 font-display text-section">
            {title.trim() || 'Untitled'}
          </h3>
          <EbookLink link={link} />
        </div>
        <p dir="auto" className="truncate text-muted-foreground">
          {author || 'Unknown author'}
        </p>
        {dateStarted && (
          <p className="mt-1.5 flex items-center gap-1.5 text-small text-muted-foreground">
            <CalendarDays aria-hidden className="size-3.5" />
            Started {formatDayDate(dateStarted)}
          </p>
        )}
        <div className="mt-auto pt-3">
          <p className="flex flex-wrap items-baseline gap-x-1.5 text-small text-muted-foreground tabular-nums">
            <span className="shrink-0 font-display text-card text-foreground">
              {formatAmount(position, unit)}
            </span>
            {progress !== null && <span className="truncate">of {formatAmount(length, unit)}</span>}
            <span className="ml-auto shrink-0">
              {progress === null ? 'length not set' : `${asPercent(progress)}%`}
            </span>
          </p>
          {progress !== null && <ProgressBar percent={100 * progress} className="mt-2" />}
          <Button
            variant="soft"
            size="sm"
            disabled={locked}
            title={locked ? 'This page is locked' : undefined}
            onClick={onLog}
            className="mt-3"
          >
            <Plus />
            Log reading
          </Button>
        </div>
      </div>
    </div>
  )
}
