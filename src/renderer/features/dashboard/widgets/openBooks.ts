import { ascending } from '@/components/table/toolbar/sorting'
import type { Book } from '@/features/bookshelf/model'

/** By the day of the session that was logged last, else that on which the book was begun. */
const byLastTouch = ascending<Book>(({ sessions, dateStarted }) => sessions.at(-1)?.date ?? dateStarted ?? '')

/** What is being read, the book that was touched last first. */
export const openBooks = (books: readonly Book[]): Book[] =>
  books.filter(({ status }) => status === 'reading').sort((a, b) => byLastTouch(b, a))
