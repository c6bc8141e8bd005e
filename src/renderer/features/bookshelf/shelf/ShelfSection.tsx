/*
 * Renders one group of cards through `LongList`, which gets the column count and a fixed row
 * height instead of measuring the cards. The kind of card and its sizes come in as props, so the
 * same grid serves both groups of `ShelfView`.
 */
import type { ComponentType } from 'react'
import { LongList } from '@/components/page/LongList'
import type { RowIds } from '@/workspace/records/ids'
import type { Book } from '../model'
import type { CardTools } from './BookCard'
import { columnsIn, GAP } from './sizes'

export interface ShelfSectionProps {
  /** The width of the shelf, in px. */
  width: number
  books: readonly Book[]
  ids: RowIds
  selectedId: string | null
  reveal: { id: string } | null
  tools: CardTools
}

interface CardsProps extends ShelfSectionProps {
  /**
   * With null, no heading is drawn and the section is labelled "Books".
   */
  heading: string | null
  /** The minimum width and the height of a card, in px. */
  minWidth: number
  /**
   * Excludes the gap. Each cell adds `GAP` as padding at its bottom, so a height of 178 takes up
   * 194 px.
   */
  height: number
  card: ComponentType<{ book: Book; selected: boolean; tools: CardTools }>
}

/** A grid of cards, with as many columns as fit. */
export function ShelfSection({ heading, books, ids, selectedId, reveal, tools, ...props }: CardsProps) {
  // `Card` needs its capital, since JSX takes lower-case names for HTML elements.
  const { width, minWidth, height, card: Card } = props
  // An empty group leaves out its heading too.
  if (books.length === 0) return null
  return (
    <section aria-label={heading ?? 'Books'} className="mt-4 [&+section]:mt-2">
      {heading && <h2 className="mb-2.5 font-display text-card">{heading}</h2>}
      <div style={{ marginInline: -GAP / 2 }}>
        <LongList
          items={books}
          keyOf={({ id }) => ids.key(id)}
          heightOf={() => height + GAP}
          columns={columnsIn(width, minWidth)}
          reveal={reveal}
        >
          {(book) => (
            <div className="h-full" style={{ padding: `0 ${GAP / 2}px ${GAP}px` }}>
              <Card book={book} selected={book.id === selectedId} tools={tools} />
            </div>
          )}
        </LongList>
      </div>
    </section>
  )
}
