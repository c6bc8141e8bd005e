import { canonicalStatus, type Book } from '@/features/bookshelf/model'

/** The day of the session that was logged last, else that on which the book was begun. */
const touched = ({ sessions, dateStarted }: Book) => sessions.at(-1)?.date ?? dateStarted ?? ''

/** What is being read, the book that was touched last first. */
export const openBooks = (books: readonly Book[]): Book[] =>
  books
    .filter(({ status }) => canonicalStatus(status) === 'reading')
    .map((book) => ({ book, day: touched(book) }))
    .sort((a, b) => (a.day === b.day ? 0 : a.day < b.day ? 1 : -1))
    .map(({ book }) => book)
