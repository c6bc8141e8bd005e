import { emptyBlock, emptyNote, type Block, type Note } from '@/features/notes/model'
import { titleOf, type Book, type BookQuote } from '../model'

/** The note that the quotes of a book are copied into. */

const noteTitle = (book: Book) => `Quotes — ${titleOf(book)}`

/** Finds the note by its id, then by the book that it was created for, then by its title. */
export const findBookNote = (notes: readonly Note[], book: Book, noteId: string | null): Note | undefined =>
  notes.find(({ id }) => id === noteId) ??
  notes.find(({ source }) => source?.kind === 'book' && source.bookId === book.id) ??
  notes.find(({ title }) => title === noteTitle(book))

const normalise = (text: string) => text.replace(/\s+/g, ' ').trim().toLowerCase()

/** The quotes that the note does not contain yet. */
function missingIn({ sheets }: Note, { quotes }: Book): BookQuote[] {
  const existing = new Set(
    sheets.flatMap(({ blocks }) =>
      blocks.filter(({ type }) => type === 'quote').map(({ text }) => normalise(text)),
    ),
  )
  return quotes.filter(({ text }) => !existing.has(normalise(text)))
}

/** "— Jane Eyre, Charlotte Brontë, p. 42" */
export function attribution(book: Book, { page }: Pick<BookQuote, 'page'>): string {
  const place = /^\d+$/.test(page.trim()) ? `p. ${page.trim()}` : page
  return `— ${[titleOf(book), book.author, place].filter(Boolean).join(', ')}`
}

/**
 * The ids of the blocks come from the quote. If two windows add the same quote at the same time, merging their changes
 * does not duplicate it.
 */
function blocksOf(book: Book, quotes: readonly BookQuote[], { sheets }: Pick<Note, 'sheets'>): Block[] {
  const usedIds = new Set(sheets.flatMap(({ blocks }) => blocks.map(({ id }) => id)))
  const idUnlessUsed = (id: string) => (usedIds.has(id) ? {} : { id })
  return quotes.flatMap((quote) => [
    emptyBlock('quote', { ...idUnlessUsed(`b-${quote.id}`), text: quote.text }),
    emptyBlock('text', { ...idUnlessUsed(`b-${quote.id}-source`), text: attribution(book, quote) }),
  ])
}

function withoutBlankEnd(blocks: readonly Block[]): Block[] {
  const last = blocks.findLastIndex(({ type, text }) => type !== 'text' || text.trim() !== '')
  return blocks.slice(0, last + 1)
}

const sheetOf = (book: Book, quotes: readonly BookQuote[]) => ({
  id: `sh-${quotes[0]?.id}`,
  name: 'Sheet 1',
  blocks: blocksOf(book, quotes, { sheets: [] }),
})

/** Adds the missing quotes at the end of the first sheet. */
export function withBookQuotes(note: Note, book: Book): Partial<Note> {
  const quotes = missingIn(note, book)
  if (quotes.length === 0) return {}
  const [first, ...others] = note.sheets
  if (!first) return { sheets: [sheetOf(book, quotes)] }
  const blocks = [...withoutBlankEnd(first.blocks), ...blocksOf(book, quotes, note)]
  return { sheets: [{ ...first, blocks }, ...others] }
}

export const newBookNote = (book: Book, quotes: readonly BookQuote[]): Note =>
  emptyNote({
    title: noteTitle(book),
    icon: { id: 'lucide:Book', color: null },
    source: { kind: 'book', bookId: book.id },
    sheets: [sheetOf(book, quotes)],
  })
