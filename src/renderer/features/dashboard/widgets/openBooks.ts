import { ascending } from '@/components/table/toolbar/sorting'
import type { Book } from '@/features/bookshelf/model'

/** Compares the date of the last session, or if there is none, the day on which the book was started. */
const byLastUse = ascending<Book>(({ sessions, dateStarted }) => sessions.at(-1)?.date ?? dateStarted ?? '')

/** Returns the books that are being read, the most recently used one first. */
export const openBooks = (books: readonly Book[]): Book[] =>
  books.filter(({ status }) => status === 'reading').sort((a, b) => byLastUse(b, a))
