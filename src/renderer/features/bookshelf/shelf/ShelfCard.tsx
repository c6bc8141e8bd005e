/*
 * Draws the upright card, with a cover as wide as the card and the texts below it. `BookCard`
 * handles clicks and the context menu, and the contents let the pointer through to it, except for
 * the truncatable texts and the actions button. `ReadMark` is laid over the cover and shows either
 * a check or a thin bar. The status pill is left out for read books, because the check already
 * tells that.
 */
import { Check } from 'lucide-react'
import { memo } from 'react'
import { Rating } from '@/components/ui/fields/Rating'
import { ActionsButton } from '@/components/ui/layers/menu'
import { Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { asPercent } from '@/lib/percent'
import { progressOf, statusMeta, type Book } from '../model'
import { BookCover } from '../parts'
import { BookCard, CardTitle, truncatableStyles, type CardTools } from './BookCard'

interface ShelfCardProps {
  book: Book
  /**
   * Only the ring around the cover shows the selection. A selected card has no hover ring, so
   * pointing at it does not hide its state.
   */
  selected: boolean
  tools: CardTools
}

/** The card of a book that is not being read at the moment. */
export const ShelfCard = memo(function ShelfCard({ book, selected, tools }: ShelfCardProps) {
  // Shared by the right-click menu and the actions button, which therefore cannot drift apart.
  const menu = () => tools.menuOf(book)
  // Used for the pill alone. The rating beside it is compared with null and not tested for truth,
  // so a rating of 0 would still be drawn.
  const status = statusMeta(book.status)
  return (
    <BookCard book={book} tools={tools} menu={menu} className="h-full">
      <div
        className={cx(
          'pointer-events-none relative overflow-clip rounded-control ring-foreground/10 transition-shadow',
          selected
            ? 'ring-2 ring-primary'
            : 'ring-1 group-hover:ring-foreground/25 group-data-[state=open]:ring-foreground/25',
        )}
      >
        <BookCover book={book} className="w-full" />
        <ReadMark book={book} />
      </div>
      <div className="pointer-events-none relative mt-2.5 flex items-start gap-1">
        <div className="min-w-0 flex-1">
          <CardTitle title={book.title} className="line-clamp-2 font-medium" />
          {book.author && (
            <p dir="auto" className={cx(truncatableStyles, 'truncate text-small/4.5 text-muted-foreground')}>
              {book.author}
            </p>
          )}
        </div>
        <ActionsButton
          items={menu}
          align="end"
          label={`Actions for ${book.title.trim() || 'book'}`}
          className="pointer-events-auto -mr-1 opacity-0 group-hover:opacity-100 group-has-focus-visible:opacity-100 data-[state=open]:opacity-100 pointer-coarse:opacity-100"
        />
      </div>
      <div className="pointer-events-none relative mt-1.5 flex h-6 items-center gap-1.5">
        {book.status !== 'read' && <Pill color={status.color}>{status.label}</Pill>}
        {book.rating !== null && <Rating value={book.rating} size={13} />}
      </div>
    </BookCard>
  )
})

/** Shows on the cover that the book has been read, or how far. */
function ReadMark({ book }: { book: Book }) {
  // The status wins over the numbers: a read book with its bookmark at page 50 of 200 gets the
  // check and no bar.
  if (book.status === 'read')
    return (
      <span className="absolute right-2 bottom-2 grid size-6 place-items-center rounded-pill bg-success text-(--icon-foreground) shadow-card">
        <Check aria-label="Read" className="size-4" strokeWidth={2.5} />
      </span>
    )
  const percent = asPercent(progressOf(book))
  // Without this, the dark track would lie across the cover of a book that has not been started.
  // At 40, the inner span fills 40% of the cover's width.
  if (percent === 0) return null
  return (
    <span aria-hidden className="absolute inset-x-0 bottom-0 h-1 bg-black/45">
      <span
        className={cx('block h-full', book.status === 'abandoned' ? 'bg-white/55' : 'bg-info')}
        style={{ width: `${percent}%` }}
      />
    </span>
  )
}
