import { emptyBlock, emptyNote, type Block, type Note } from '@/features/notes/model'
import { titleOf, type Book, type BookQuote } from '../model'

/** The note that holds a book's quotes, and what it says. */

const noteTitle = (book: Book) => `Quotes — ${titleOf(book)}`

/** By its id, else by the book that it was made for, else by its title. */
export const findBookNote = (notes: readonly Note[], book: Book, noteId: string | null): Note | undefined =>
  notes.find(({ id }) => id === noteId) ??
  notes.find(({ source }) => source?.kind === 'book' && source.bookId === book.id) ??
  notes.find(({ title }) => title === noteTitle(book))

const normalise = (text: string) => text.replace(/\s+/g, ' ').trim().toLowerCase()

/** The quotes of the book that the note does not say yet. */
function missingIn({ sheets }: Note, { quotes }: Book): BookQuote[] {
  const there = new Set(
    sheets.flatMap(({ blocks }) =>
      blocks.filter(({ type }) => type === 'quote').map(({ text }) => normalise(text)),
    ),
  )
  return quotes.filter(({ text }) => !there.has(normalise(text)))
}

/** "— Jane Eyre, Charlotte Brontë, p. 42" */
export function attribution(book: Book, { page }: Pick<BookQuote, 'page'>): string {
  const place = /^\d+$/.test(page.trim()) ? `p. ${page.trim()}` : page
  return `— ${[titleOf(book), book.author, place].filter(Boolean).join(', ')}`
}

/** Two windows that write a quote at the same moment make the same blocks of it, so that the note says it once. */
function blocksOf(book: Book, quotes: readonly BookQuote[], { sheets }: Pick<Note, 'sheets'>): Block[] {
  const taken = new Set(sheets.flatMap(({ blocks }) => blocks.map(({ id }) => id)))
  const named = (id: string) => (taken.has(id) ? {} : { id })
  return quotes.flatMap((quote) => [
    emptyBlock('quote', { ...named(`b-${quote.id}`), text: quote.text }),
    emptyBlock('text', { ...named(`b-${quote.id}-source`), text: attribution(book, quote) }),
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

/** Adds what the note lacks at the end of its first sheet. */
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
