import { useRef, type MouseEvent, type ReactNode } from 'react'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import type { Menu, MenuItems } from '@/lib/menu'
import { titleOf, type Book } from '../model'

/** What all cards of a shelf share. */
export interface CardTools {
  locked: boolean
  onSelect: (book: Book) => void
  onOpenDetails: (book: Book) => void
  onLog: (book: Book) => void
  menuOf: (book: Book) => MenuItems
}

interface BookCardProps {
  book: Book
  tools: CardTools
  menu: Menu
  className: string
  children: ReactNode
}

/** A click selects the book, and a double click opens it. Clicks on links and buttons of the card do neither. */
export function BookCard({ book, tools, menu, className, children }: BookCardProps) {
  const { onSelect, onOpenDetails } = tools
  const cardButton = useRef<HTMLButtonElement>(null)
  const on = (run: (book: Book) => void) => (event: MouseEvent) => {
    if (event.target instanceof Element && !event.target.closest('a, button:not([data-whole])')) run(book)
  }
  return (
    <ContextActions items={menu}>
      <article
        data-row-id={book.id}
        tabIndex={-1}
        // The texts react to the pointer, so a press on one of them focuses the card itself. The button takes over the
        // focus.
        onFocus={({ target, currentTarget }) => {
          if (target === currentTarget) cardButton.current?.focus({ preventScroll: true })
        }}
        onClick={on(onSelect)}
        onDoubleClick={on(onOpenDetails)}
        className={cx('group relative outline-none', className)}
      >
        {/* Covers the whole card, below its other controls. `detail` is 0 when the button is pressed by keyboard. */}
        <button
          ref={cardButton}
          type="button"
          data-whole
          aria-label={titleOf(book)}
          onClick={({ detail }) => detail === 0 && onOpenDetails(book)}
          className="absolute inset-0 rounded-card focus-ring"
        />
        {children}
      </article>
    </ContextActions>
  )
}

/** For text that may be truncated. It reacts to the pointer, so that a tooltip can show all of it. */
export const truncatableStyles = 'pointer-events-auto select-none'

interface CardTitleProps {
  title: string
  className: string
}

export function CardTitle({ title: typed, className }: CardTitleProps) {
  const title = typed.trim()
  return (
    <h3
      dir="auto"
      className={cx(truncatableStyles, className, !title && 'font-normal text-muted-foreground italic')}
    >
      {title || 'Untitled book'}
    </h3>
  )
}
