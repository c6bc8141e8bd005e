import { ExternalLink } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { accentColor } from '@/components/ui/fields/ColorSwatches'
import { lazyDialog } from '@/components/ui/layers/lazyDialog'
import { ICON_COLORS } from '@/lib/colors'
import { cx } from '@/lib/cx'
import type { RowIds } from '@/workspace/records/ids'
import { useCover } from './covers'
import type { Book } from './model'

/** Small components that show a book, also on pages of other types. */

/** The colours for generated covers. A cover is grey only if the user has chosen that. */
const INKS = ICON_COLORS.flatMap(({ id }) => (id === null || id === 'grey' ? [] : [id]))

/** The colour of a generated cover: the one that the user has chosen, or one that is computed from the title. */
export function coverInk({ color, title, author }: Pick<Book, 'color' | 'title' | 'author'>): string {
  const text = title || author
  let sum = 0
  for (let index = 0; index < text.length; index++) sum = (sum + text.charCodeAt(index) * (index + 1)) % 9973
  return accentColor(color, `var(--icon-${INKS[sum % INKS.length]})`)
}

interface BookCoverProps {
  book: Book
  /** Must set the width. The height follows from it. */
  className?: string | undefined
  rounded?: string | undefined
}

/** The cover picture of a book or, if it has none, a generated cover. */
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

/** All colours get the same lightness in both themes, so that the white title is readable on each of them. */
function jacket(ink: string): string {
  const light = `oklch(from ${ink} 0.54 calc(c * 0.7) h)`
  const dark = `color-mix(in oklab, oklch(from ${ink} 0.38 calc(c * 0.6) h), #1f1c3a 25%)`
  const spine = 'rgb(255 255 255 / 0.1), rgb(255 255 255 / 0.24) 2.5%, transparent 4%'
  return `linear-gradient(90deg, ${spine}), linear-gradient(165deg, ${light}, ${dark})`
}

/** The text scales with the cover, and is hidden where it would be too small to read. */
function DrawnJacket({ book }: { book: Book }) {
  return (
    <span
      aria-hidden
      style={{ background: jacket(coverInk(book)) }}
      className="flex size-full flex-col justify-between px-[10cqw] py-[9cqw] text-white"
    >
      <span
        className={cx(
          'line-clamp-4 hidden font-display text-[length:calc(6.5px+5.5cqw)] leading-[1.2] font-semibold text-balance wrap-break-word @min-[3.5rem]:[display:-webkit-box]',
          !book.title.trim() && 'italic opacity-80',
        )}
      >
        {book.title.trim() || 'Untitled'}
      </span>
      {book.author && (
        <span className="line-clamp-2 hidden text-[length:calc(6px+2.9cqw)] leading-[1.3] wrap-break-word opacity-85 @min-[3.5rem]:[display:-webkit-box]">
          {book.author}
        </span>
      )}
    </span>
  )
}

export function EbookLink({
  link,
  title = 'Open the e-book',
}: Pick<Book, 'link'> & { title?: string | undefined }) {
  if (!link) return null
  return (
    <a
      href={link}
      target="_blank"
      rel="noreferrer"
      aria-label="Open the e-book"
      title={title}
      className="grid size-7 shrink-0 place-items-center rounded-menu text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground"
    >
      <ExternalLink className="size-4" />
    </a>
  )
}

const LogReadingDialog = lazyDialog(
  'The reading log',
  async () => (await import('./reading/LogReadingDialog')).LogReadingDialog,
)

interface LogReading {
  /** Opens the dialog. */
  logReading: (book: Book) => void
  /** Must be rendered by the caller. */
  logDialog: ReactNode
}

/**
 * The dialog that asks how much of a book was read. It stays open when the book gets another id, and disappears when
 * the book is deleted.
 */
export function useLogReading(
  books: readonly Book[],
  ids: RowIds,
  onLog: (book: Book, amount: number, day: string) => void,
): LogReading {
  const [dialogState, setDialogState] = useState({ id: '', open: false })
  const book = books.find(({ id }) => id === ids.current(dialogState.id))
  return {
    logReading: ({ id }) => setDialogState({ id, open: true }),
    logDialog: book && (
      <LogReadingDialog
        // The panel of the book may be a sibling, and its key is that of the book.
        key={`log ${ids.key(book.id)}`}
        open={dialogState.open}
        book={book}
        onLog={onLog}
        onClose={() => setDialogState({ ...dialogState, open: false })}
      />
    ),
  }
}
