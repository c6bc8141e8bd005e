import { useState, type CSSProperties, type ReactNode } from 'react'
import { accentColor } from '@/components/ui/fields/ColorSwatches'
import { ICON_COLORS } from '@/lib/colors'
import { cx } from '@/lib/cx'
import { lazyLayer } from '@/lib/lazyPage'
import type { RowIds } from '@/workspace/records/ids'
import { useCover } from './covers'
import type { Book } from './model'

/** The small pieces that draw a book wherever it shows. */

/** Grey is only for those who choose it. */
const INKS = ICON_COLORS.flatMap(({ id }) => (id === null || id === 'grey' ? [] : [id]))

/** The colour of a book's own jacket: the chosen one, or always the same for a title. */
export function coverInk({ color, title, author }: Pick<Book, 'color' | 'title' | 'author'>): string {
  const text = title || author
  let sum = 0
  for (let place = 0; place < text.length; place++) sum = (sum + text.charCodeAt(place) * (place + 1)) % 9973
  return accentColor(color, `var(--icon-${INKS[sum % INKS.length]})`)
}

interface BookCoverProps {
  book: Book
  /** Sets the width; the height follows. */
  className?: string | undefined
  rounded?: string | undefined
}

/** A book's picture, or its drawn jacket. */
export function BookCover({ book, className, rounded = 'rounded-menu' }: BookCoverProps) {
  const picture = useCover(book)
  return (
    <span className={cx('@container block aspect-2/3 shrink-0 overflow-hidden', rounded, className)}>
      {picture === null ? (
        <DrawnJacket book={book} />
      ) : (
        <img src={picture} alt="" draggable={false} className="size-full object-cover" />
      )}
    </span>
  )
}

/** One drawing for every size: its text grows with the cover, and is left out where nobody could read it. */
function DrawnJacket({ book }: { book: Book }) {
  const ink = coverInk(book)
  const look: CSSProperties = {
    borderColor: ink,
    backgroundColor: `color-mix(in oklab, ${ink} 22%, var(--card))`,
  }
  return (
    <span
      aria-hidden
      style={look}
      className="flex size-full flex-col justify-between border-l-[min(0.4rem,14cqw)] p-[8cqw]"
    >
      <span
        className={cx(
          'line-clamp-4 hidden font-display text-[length:calc(6.5px+5.5cqw)] leading-[1.2] font-semibold text-balance wrap-break-word @min-[3.5rem]:[display:-webkit-box]',
          !book.title && 'text-muted-foreground italic',
        )}
      >
        {book.title || 'Untitled'}
      </span>
      {book.author && (
        <span className="line-clamp-2 hidden text-[length:calc(6px+2.9cqw)] leading-[1.3] wrap-break-word text-muted-foreground @min-[3.5rem]:[display:-webkit-box]">
          {book.author}
        </span>
      )}
    </span>
  )
}

const LogReadingDialog = lazyLayer(async () => (await import('./LogReadingDialog')).LogReadingDialog)

interface LogReading {
  /** Asks how much of the book was read. */
  logReading: (book: Book) => void
  /** Belongs into the tree of whoever asks. */
  logDialog: ReactNode
}

/** The question how much was read. It stays with its book when that gets another id, and goes with it. */
export function useLogReading(
  books: readonly Book[],
  ids: RowIds,
  onLog: (book: Book, amount: number, day: string) => void,
): LogReading {
  const [asked, setAsked] = useState({ id: '', open: false })
  const book = books.find(({ id }) => id === ids.current(asked.id))
  return {
    logReading: ({ id }) => setAsked({ id, open: true }),
    logDialog: book && (
      <LogReadingDialog
        key={ids.key(book.id)}
        open={asked.open}
        book={book}
        onLog={onLog}
        onClose={() => setAsked({ ...asked, open: false })}
      />
    ),
  }
}
