import { notes } from '@/features/notes/data'
import { books } from '../data'
import type { Book, BookQuote } from '../model'
import { findBookNote, newBookNote, withBookQuotes } from './bookNote'

/*
 * The changes that these functions make to a book are not edits of the user, so they stay out of the page's history. If
 * undo reverted them, the quotes would be copied again at once, and undo would never get any further.
 */

export const unsentQuotes = ({ quotes }: Book) => quotes.filter(({ sent }) => !sent)

const withSent = ({ quotes }: Book, isSent: (quote: BookQuote) => boolean): Pick<Book, 'quotes'> => ({
  quotes: quotes.map((quote) => ({ ...quote, sent: isSent(quote) })),
})

async function deliver(pageId: string, bookId: string): Promise<void> {
  const page = books.page(pageId)
  // The note stores the id of the book, which must be the one from the server.
  const id = await page.whenStored(bookId)
  const now = () => page.rows().find((book) => book.id === page.ids.current(id))
  const target = now()?.quoteTarget
  if (!target) return

  const { read, create, update, ids } = notes.page(target.pageId)
  const list = await read()
  const book = now()
  const waiting = book ? unsentQuotes(book) : []
  if (!book || waiting.length === 0 || book.quoteTarget?.pageId !== target.pageId) return
  const existing = findBookNote(list, book, target.noteId && ids.current(target.noteId))
  if (existing) await update.mutateAsync({ id: existing.id, patch: (note) => withBookQuotes(note, book) })
  const note = existing ?? (await create.mutateAsync(newBookNote(book, waiting)))

  const sent = (existing ? book.quotes : waiting).map((quote) => quote.id)
  await page.update.mutateAsync({
    id: book.id,
    patch(book) {
      const marked = withSent(book, (quote) => quote.sent || sent.includes(quote.id))
      // The user may have chosen another page in the meantime.
      if (book.quoteTarget?.pageId !== target.pageId || book.quoteTarget.noteId === note.id) return marked
      return { ...marked, quoteTarget: { ...book.quoteTarget, noteId: note.id } }
    },
  })
}

const running = new Map<string, Promise<void>>()

/**
 * Copies new quotes of a book into its note. Only one call per book runs at a time, so that there is never a second
 * note.
 */
export function deliverQuotes(pageId: string, book: Book): Promise<void> {
  const key = books.page(pageId).ids.key(book.id)
  const before = running.get(key) ?? Promise.resolve()
  const delivery = before.catch(() => undefined).then(() => deliver(pageId, book.id))
  running.set(key, delivery)
  const end = () => running.get(key) === delivery && running.delete(key)
  delivery.then(end, end)
  return delivery
}

/** Called when the note has been deleted. All quotes are copied again, into a new note. */
export function forgetNote(pageId: string, bookId: string): void {
  books.page(pageId).update.mutate({
    id: bookId,
    patch: (book) => ({
      ...withSent(book, () => false),
      quoteTarget: book.quoteTarget && { ...book.quoteTarget, noteId: null },
    }),
  })
}
