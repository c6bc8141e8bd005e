/*
 * Shows the open books of a page on a dashboard card, either one chosen book or a list with a row
 * for each, and lets reading be logged from both views. The rows of the page go through
 * `openBooks`, and the widget's option picks the book for the single view. Both views call the
 * same `logReading`, whose callback writes the session back through the update mutation of the
 * page's books.
 */
import { Plus } from 'lucide-react'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { IconButton } from '@/components/ui/IconButton'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { books } from '@/features/bookshelf/data'
import { progressOf, withSession, type Book } from '@/features/bookshelf/model'
import { BookCover, useLogReading } from '@/features/bookshelf/parts'
import { asPercent } from '@/lib/percent'
import { useRowIds, useRows } from '@/workspace/records/hooks'
import { WidgetCard } from '../card/WidgetCard'
import { WidgetList } from '../card/WidgetList'
import { WidgetNote } from '../card/WidgetNote'
import type { WidgetProps } from '../card/widgetProps'
import { WidgetRow } from '../card/WidgetRow'
import { CurrentBook } from './CurrentBook'
import { openBooks } from './openBooks'

/**
 * WidgetList takes this as the height of every shelf row, so a change to the layout of `ShelfRow`
 * that needs more room has to be matched here.
 */
const ROW_HEIGHT = 64

export function BookshelfWidget(props: WidgetProps) {
  const { page, view, option, onOption } = props
  const { locked } = page
  const query = useRows(books, page.id)
  const ids = useRowIds(books, page.id)
  const all = query.data ?? []
  const open = openBooks(all)
  // The option goes through `ids.current` before it is compared with the row ids. If it names no
  // open book, for example because that book was finished, the first open one is used. `chosen` is
  // undefined only if no book is open, and then the note is shown.
  const chosen = open.find(({ id }) => id === ids.current(String(option))) ?? open[0]
  const { logReading, logDialog } = useLogReading(all, ids, ({ id }, amount, day) => {
    // The buttons are disabled on a locked page, but the dialog is rendered either way, so the
    // lock is checked again before anything is written.
    if (locked) return
    // The patch is a function, so `withSession` works on the book that the mutation passes in, not
    // on the row captured at render.
    books.page(page.id).update.mutate({ id, patch: (book) => withSession(book, amount, day) })
  })

  // Reaches the card only in the `book` view with at least two open books, as there is nothing to
  // pick from one.
  const bookChoice = () => (
    <ChoiceField
      overflow
      aria-label="Book"
      options={open.map(({ id, title }) => ({ id, label: title.trim() || 'Untitled', color: 'grey' }))}
      value={chosen?.id}
      onChange={onOption}
      placeholder="Pick a book"
      className="-ml-1.5"
    />
  )

  return (
    <>
      <WidgetCard
        {...props}
        rows={query}
        summary={open.length > 0 ? `${open.length} on the go` : null}
        locked={locked}
        toolbar={view.id === 'book' && open.length > 1 ? bookChoice : undefined}
      >
        {!chosen ? (
          <WidgetNote>Nothing on the go. Mark a book “reading” and it lands here.</WidgetNote>
        ) : view.id === 'book' ? (
          <CurrentBook book={chosen} locked={locked} onLog={() => logReading(chosen)} />
        ) : (
          <WidgetList items={open} keyOf={({ id }) => ids.key(id)} heightOf={() => ROW_HEIGHT}>
            {(book) => <ShelfRow book={book} locked={locked} onLog={() => logReading(book)} />}
          </WidgetList>
        )}
      </WidgetCard>
      {logDialog}
    </>
  )
}

interface ShelfRowProps {
  book: Book
  locked: boolean
  onLog: () => void
}

function ShelfRow({ book, locked, onLog }: ShelfRowProps) {
  const { title, author } = book
  // Null means that there is no progress to state: the row then shows a dash and an empty bar. A
  // progress of 0.4 sets the bar to 40.
  const progress = progressOf(book)
  return (
    <WidgetRow>
      <BookCover book={book} className="w-8" rounded="rounded-check" />
      <div className="min-w-0 flex-1">
        <p className="mb-2 flex items-baseline gap-2">
          <span className="truncate text-row font-medium">{title.trim() || 'Untitled'}</span>
          <span className="min-w-0 flex-1 shrink-3 truncate text-small text-muted-foreground">{author}</span>
          <span className="shrink-0 font-display text-small font-medium tabular-nums">
            {progress === null ? '—' : `${asPercent(progress)}%`}
          </span>
        </p>
        <ProgressBar percent={100 * (progress ?? 0)} />
      </div>
      <IconButton
        size="sm"
        label={`Log reading for ${title.trim() || 'this book'}`}
        title={locked ? 'This page is locked' : undefined}
        disabled={locked}
        onClick={onLog}
      >
        <Plus className="size-4" />
      </IconButton>
    </WidgetRow>
  )
}
