import { useRef, type MouseEvent, type ReactNode } from 'react'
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
  const whole = useRef<HTMLButtonElement>(null)
  const on = (run: (book: Book) => void) => (event: MouseEvent) => {
    if (event.target instanceof Element && !event.target.closest('a, button:not([data-whole])')) run(book)
  }
  return (
    <ContextActions items={menu}>
      <article
        data-row-id={book.id}
        tabIndex={-1}
        // Given by a press on a text, which takes the pointer to show what of it is cut.
        onFocus={({ target, currentTarget }) => {
          if (target === currentTarget) whole.current?.focus({ preventScroll: true })
        }}
        onClick={on(onSelect)}
        onDoubleClick={on(onOpenDetails)}
        className={cx('group relative outline-none', className)}
      >
        {/* Lies under all that has a use of its own. A press by the keyboard counts no clicks. */}
        <button
          ref={whole}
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

/** For a text that shows in full under the pointer where it is cut. */
export const cuttable = 'pointer-events-auto select-none'

interface CardTitleProps {
  title: string
  className: string
}

export function CardTitle({ title: typed, className }: CardTitleProps) {
  const title = typed.trim()
  return (
    <h3 dir="auto" className={cx(cuttable, className, !title && 'font-normal text-muted-foreground italic')}>
      {title || 'Untitled book'}
    </h3>
  )
}
