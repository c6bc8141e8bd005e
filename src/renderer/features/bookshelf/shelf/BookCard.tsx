import type { MouseEvent, ReactNode } from 'react'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import type { Menu, MenuItems } from '@/lib/menu'
import { titleOf, type Book } from '../model'

/** What is the same for all cards of a shelf. */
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

/** A click selects the book, a second one opens it; what has a use of its own does neither. */
export function BookCard({ book, tools, menu, className, children }: BookCardProps) {
  const { onSelect, onOpenDetails } = tools
  const on = (run: (book: Book) => void) => (event: MouseEvent) => {
    if (event.target instanceof Element && !event.target.closest('a, button:not([data-whole])')) run(book)
  }
  return (
    <ContextActions items={menu}>
      <article
        data-row-id={book.id}
        onClick={on(onSelect)}
        onDoubleClick={on(onOpenDetails)}
        className={cx('group relative', className)}
      >
        {/* Lies under all that has a use of its own. A press by the keyboard counts no clicks. */}
        <button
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

interface CardTitleProps {
  title: string
  className: string
}

export function CardTitle({ title: typed, className }: CardTitleProps) {
  const title = typed.trim()
  return (
    <h3
      dir="auto"
      title={title || undefined}
      className={cx(className, !title && 'font-normal text-muted-foreground italic')}
    >
      {title || 'Untitled book'}
    </h3>
  )
}
