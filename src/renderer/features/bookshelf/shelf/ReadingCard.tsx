/*
 * Draws the wide card with the cover beside the title, the author, the start date, the progress
 * and a button for logging. `BookCard` supplies selection, double click and the context menu
 * through a button that covers the whole card. The contents lie above that button, but
 * `pointer-events-none` lets clicks through to it, so a new control in here needs
 * `pointer-events-auto` to be clickable. The progress bar falls back to 0 when `progressOf` gives
 * null, while the line below it then relies on `length` alone.
 */
import { BookOpenCheck, PanelRight } from 'lucide-react'
import { memo } from 'react'
import { Button } from '@/components/ui/Button'
import { IconButton } from '@/components/ui/IconButton'
import { ActionsButton } from '@/components/ui/layers/menu'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { asPercent } from '@/lib/percent'
import { formatAmount, progressOf, type Book } from '../model'
import { BookCover, EbookLink } from '../parts'
import { BookCard, CardTitle, truncatableStyles, type CardTools } from './BookCard'

interface ReadingCardProps {
  book: Book
  /**
   * Changes the border and the background. The floating buttons at the corner take the same
   * background, so that the title does not show through them.
   */
  selected: boolean
  /**
   * Has to remain the same object between renders, or `memo` cannot skip the cards that did not
   * change.
   */
  tools: CardTools
}

/**
 * Tests `length` for truth, so a length of 0 is treated like a missing one and no percentage
 * appears.
 */
function progressLine(book: Book): string {
  const { position, length, unit } = book
  return length
    ? `${formatAmount(position, unit, false)} of ${formatAmount(length, unit)} · ${asPercent(progressOf(book))}%`
    : `${formatAmount(position, unit)} in · length not set`
}

/** The card of a book that is being read, with its progress. */
export const ReadingCard = memo(function ReadingCard({ book, selected, tools }: ReadingCardProps) {
  // When `locked` is false, `|| undefined` leaves out `aria-disabled` altogether. When it is true,
  // the attribute, unlike `disabled`, does not take the button out of the tab order, and the title
  // gives the reason.
  const { locked, onLog, onOpenDetails } = tools
  // One function serves both the context menu and the actions button, so the two offer the same
  // items.
  const menu = () => tools.menuOf(book)
  // Only for the labels of the buttons: a title made of spaces gives "Open book" and "Actions for
  // book".
  const name = book.title.trim() || 'book'
  return (
    <BookCard
      book={book}
      tools={tools}
      menu={menu}
      className={cx(
        'flex h-full gap-4.5 rounded-card border p-4 shadow-card transition-colors',
        selected
          ? 'border-primary bg-selected'
          : 'border-border bg-card hover:border-border-strong data-[state=open]:border-border-strong',
      )}
    >
      <BookCover book={book} className="pointer-events-none relative w-24 shrink-0 self-start" />
      <div className="pointer-events-none relative flex min-w-0 flex-1 flex-col *:shrink-0">
        <CardTitle title={book.title} className="line-clamp-2 font-display text-[17px]/5.5 font-[640]" />
        {book.author && (
          <p dir="auto" className={cx(truncatableStyles, 'truncate text-muted-foreground')}>
            {book.author}
          </p>
        )}
        {/* Shrinks first when the card has too little room. */}
        <div className="flex min-h-0 flex-1 shrink! flex-col justify-end overflow-clip">
          {book.dateStarted && (
            <p className="truncate text-small/5 text-muted-foreground">
              Started {formatDayDate(book.dateStarted)}
            </p>
          )}
        </div>
        <ProgressBar percent={100 * (progressOf(book) ?? 0)} className="mt-1.5 h-2" />
        <p className="mt-1.5 truncate text-small/5 text-muted-foreground tabular-nums">
          {progressLine(book)}
        </p>
        <Button
          variant="secondary"
          size="sm"
          aria-disabled={locked || undefined}
          title={locked ? 'This page is locked' : 'Add to the reading log and move the bookmark'}
          onClick={() => onLog(book)}
          className="pointer-events-auto mt-2 self-start max-[380px]:[&>svg]:hidden"
        >
          <BookOpenCheck />
          Log reading
        </Button>
        <span
          className={cx(
            'pointer-events-auto absolute -top-0.5 -right-1.5 flex items-center rounded-menu opacity-0 transition-opacity group-hover:opacity-100 group-has-focus-visible:opacity-100 has-data-[state=open]:opacity-100',
            // Touch screens always show these buttons, so they are at the bottom, where they do not cover the title.
            'pointer-coarse:top-auto pointer-coarse:bottom-0.5 pointer-coarse:opacity-100',
            selected ? 'bg-selected' : 'bg-card',
          )}
        >
          <EbookLink link={book.link} title={book.link ?? undefined} />
          <IconButton
            size="sm"
            label={`Open ${name}`}
            title="Open details"
            onClick={() => onOpenDetails(book)}
          >
            <PanelRight className="size-4" />
          </IconButton>
          <ActionsButton items={menu} align="end" label={`Actions for ${name}`} className="size-7" />
        </span>
      </div>
    </BookCard>
  )
})
