import { byNames } from '@/workspace/records/byNames'
import { createRecords } from '@/workspace/records/records'
import { field, map, wireForm, words, type Wire } from '@/workspace/records/wire/wireForm'
import { covers } from './covers'
import { canonicalStatus, withBookmark, type Book } from './model'
import { readBookshelfSettings } from './settings'

const form = wireForm<Book>({
  title: field('title', ''),
  author: field('author', ''),
  publisher: field('publisher', ''),
  status: field('status', 'tbr', (status) => canonicalStatus(status as string)),
  unit: field('unit', 'pages'),
  length: field('length', null),
  position: field('position', 0),
  genres: field('genres', []),
  rating: field('rating', null),
  link: field('ebook_url', null),
  notes: words('notes'),
  dateStarted: field('date_started', null),
  dateFinished: field('date_finished', null),
  sessions: field('sessions', []),
  quotes: field('quotes', []),
  quoteTarget: field('quote_target', null),
  cover: field('has_cover', false),
  color: field('color', null),
  properties: map('properties'),
})

function fromWire(wire: Wire): Book {
  const book = form.fromWire(wire)
  if (book.cover) covers.follow(book.id, wire.copied_from)
  return book
}

/** A book promises no picture that is not there. */
const withCover = (book: Book, has: boolean): Book => (book.cover && !has ? { ...book, cover: false } : book)

export const books = createRecords<Book>({
  ...form,
  joins: withBookmark,
  fromWire,
  name: 'bookshelf',
  linksTo: ['notes'],
  key: 'books',
  path: '/api/books/',
  bulkKey: 'books',
  noun: 'book',
  fit: byNames(readBookshelfSettings, 'genres', 'genres'),
  belongings: {
    copy: (fromId, book) => withCover(book, book.cover && covers.copy(fromId, book.id)),
    // The book may have got its cover before the server had answered: then the change that says so is still to come.
    move: (fromId, book) => withCover(book, covers.move(fromId, book.id)),
    remove: covers.remove,
  },
})
