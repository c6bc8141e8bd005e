import { createRecords } from '@/workspace/records/records'
import {
  asId,
  or,
  orList,
  orMap,
  orNull,
  orText,
  orWords,
  orZero,
  wireForm,
  type Wire,
} from '@/workspace/records/wire/wireForm'
import { covers } from './covers'
import { canonicalStatus, withBookmark, type Book } from './model'

const form = wireForm<Book>(
  (set) => {
    set('title', 'title')
    set('author', 'author')
    set('status', 'status')
    set('unit', 'unit')
    set('length', 'length', orNull)
    set('position', 'position', orZero)
    set('genres', 'genres')
    set('rating', 'rating', orNull)
    set('publisher', 'publisher', orText)
    set('ebook_url', 'link', orNull)
    set('notes', 'notes', orWords)
    set('date_started', 'dateStarted', orNull)
    set('date_finished', 'dateFinished', orNull)
    set('sessions', 'sessions', orList)
    set('quotes', 'quotes', orList)
    set('quote_target', 'quoteTarget', orNull)
    set('has_cover', 'cover', Boolean)
    set('color', 'color', orNull)
    set('properties', 'properties', orMap)
  },
  (wire) => ({
    id: asId(wire.id),
    title: or(wire.title, ''),
    author: or(wire.author, ''),
    publisher: or(wire.publisher, ''),
    status: canonicalStatus(wire.status as string),
    unit: or(wire.unit, 'pages'),
    length: or(wire.length, null),
    position: or(wire.position, 0),
    genres: or(wire.genres, []),
    rating: or(wire.rating, null),
    link: or(wire.ebook_url, null),
    notes: or(wire.notes, ''),
    dateStarted: or(wire.date_started, null),
    dateFinished: or(wire.date_finished, null),
    sessions: or(wire.sessions, []),
    quotes: or(wire.quotes, []),
    quoteTarget: or(wire.quote_target, null),
    cover: or(wire.has_cover, false),
    color: or(wire.color, null),
    createdAt: wire.created_at as string,
    properties: or(wire.properties, {}),
    isSample: or(wire.is_sample, false),
  }),
)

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
  belongings: {
    copy: (fromId, book) => withCover(book, book.cover && covers.copy(fromId, book.id)),
    // The book may have got its cover before the server had answered: then the change that says so is still to come.
    move: (fromId, book) => withCover(book, covers.move(fromId, book.id)),
    remove: covers.remove,
  },
})
