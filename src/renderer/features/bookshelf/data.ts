/*
 * Connects books to the server: it maps each field to its wire name and sets up the shared record
 * store for this page type. Rows are read through `form`, which replaces missing or unusable
 * values by defaults and translates old status names. Covers never travel with a book, so the
 * `attachments` functions move, copy or remove the local picture whenever its book gets a new id,
 * is copied or goes away.
 */
import { flagOr, numberOr, recordOrNull, textOr } from '@/lib/readers'
import { byNames } from '@/workspace/records/byNames'
import { createRecords } from '@/workspace/records/records'
import {
  field,
  list,
  ownProperties,
  picked,
  text,
  wireForm,
  words,
  type Wire,
} from '@/workspace/records/wire/wireForm'
import { covers } from './covers'
import { canonicalStatus, withBookmark, type Book, type QuoteTarget } from './model'
import { readBookshelfSettings } from './settings'

/**
 * Reads the saved target for quotes. A missing `noteId` becomes null, while missing texts become
 * empty.
 */
const readQuoteTarget = recordOrNull<QuoteTarget>({
  pageId: textOr(''),
  pageName: textOr(''),
  noteId: textOr(null),
})

const form = wireForm<Book>({
  title: text('title'),
  author: text('author'),
  publisher: text('publisher'),
  status: field('status', 'tbr', (status) => canonicalStatus(textOr('')(status))),
  unit: field('unit', 'pages'),
  length: field('length', null, numberOr(null)),
  position: field('position', 0),
  genres: picked('genres', []),
  rating: field('rating', null, numberOr(null)),
  link: { ...picked('ebook_url', null), kind: 'text' },
  notes: words('notes'),
  dateStarted: picked('date_started', null),
  dateFinished: picked('date_finished', null),
  sessions: list(
    'sessions',
    { date: 'value' },
    { date: textOr(''), amount: numberOr(0), moved: numberOr(undefined) },
  ),
  quotes: list(
    'quotes',
    { text: 'words', page: 'text', createdAt: 'value' },
    { text: textOr(''), page: textOr(''), createdAt: textOr(''), sent: flagOr(false) },
  ),
  quoteTarget: {
    ...field('quote_target', null, readQuoteTarget),
    kind: { pageId: 'page', pageName: 'pageName', noteId: 'row' },
  },
  cover: field('has_cover', false),
  color: picked('color', null),
  properties: ownProperties,
})

function fromWire(wire: Wire): Book {
  const book = form.fromWire(wire)
  // A row may be a copy that the server made under a new id. `copied_from` then names the book
  // whose picture is to be used. Books without a cover skip this.
  if (book.cover) covers.restore(book.id, wire.copied_from)
  return book
}

/** Clears `cover` if there is no picture. */
const withCover = (book: Book, has: boolean): Book => (book.cover && !has ? { ...book, cover: false } : book)

/**
 * `form` is spread first, so that the `fromWire` below replaces the plain one and covers are
 * restored on each read.
 */
export const books = createRecords<Book>({
  ...form,
  afterMerge: withBookmark,
  fromWire,
  name: 'bookshelf',
  linksTo: ['notes'],
  key: 'books',
  path: '/api/books/',
  bulkKey: 'books',
  noun: 'book',
  remapIds: byNames(readBookshelfSettings, 'genres', 'genres'),
  attachments: {
    // Nothing is copied for a book without a cover. If the copy fails, `cover` is cleared, so the
    // new book does not claim a picture that is missing.
    copy: (fromId, book) => withCover(book, book.cover && covers.copy(fromId, book.id)),
    // The picture moves even if `cover` is still false. A new book may have got its cover before the server responded,
    // and the patch that sets `cover` is sent later.
    move: (fromId, book) => withCover(book, covers.move(fromId, book.id)),
    remove: covers.remove,
  },
})
