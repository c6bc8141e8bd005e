/*
 * Measures the shelf and splits its books by status into two sections, each with its own kind of
 * card. The measured width goes to the toolbar, to the column count and to the height of the
 * upright cards, whose covers grow with their columns.
 */
import type { ReactNode } from 'react'
import { useMeasuredWidth } from '@/lib/useMeasured'
import { useStable } from '@/lib/useStable'
import { ReadingCard } from './ReadingCard'
import { ShelfCard } from './ShelfCard'
import { ShelfSection, type ShelfSectionProps } from './ShelfSection'
import { CARD_MIN, READING_HEIGHT, READING_MIN, shelfCardHeight } from './sizes'

interface ShelfViewProps extends Omit<ShelfSectionProps, 'width'> {
  toolbar: (width: number) => ReactNode
  /** Shown when no book matches. */
  empty: ReactNode
}

/** The books that are being read, and below them all others. */
export function ShelfView({ books, toolbar, empty, ...props }: ShelfViewProps) {
  const [shelf, width] = useMeasuredWidth()
  // The cards are memoised and compare `tools` by identity, hence `useStable`.
  const shared = { ...props, width, tools: useStable(props.tools) }
  // The second section takes the exact opposite of this condition, so a book with a new status
  // would land there and not disappear.
  const reading = books.filter(({ status }) => status === 'reading')
  return (
    <div ref={shelf}>
      <div className="flex h-14 items-center border-b border-border *:w-full">{toolbar(width)}</div>
      {books.length === 0 && empty}
      <ShelfSection
        {...shared}
        heading="Reading now"
        books={reading}
        minWidth={READING_MIN}
        height={READING_HEIGHT}
        card={ReadingCard}
      />
      <ShelfSection
        {...shared}
        heading={reading.length > 0 ? 'The shelf' : null}
        books={books.filter(({ status }) => status !== 'reading')}
        minWidth={CARD_MIN}
        height={shelfCardHeight(width)}
        card={ShelfCard}
      />
    </div>
  )
}
