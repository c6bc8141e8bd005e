/*
 * Describes bookshelf rows as data: path, list name, samples and the fields that the client can
 * write. It has no hooks, so no follow-up work is declared for a saved or deleted book.
 */
import { sampleBooks } from '../../../../samples/books.ts'
import {
  flag,
  longText,
  number,
  numberOrNull,
  record,
  recordOrNull,
  records,
  text,
  textOrNull,
  texts,
} from '../fields.ts'
import type { RowType } from '../type.ts'

export const books: RowType = {
  name: 'bookshelf',
  path: '/api/books/',
  list: 'books',
  samples: sampleBooks,
  fields: {
    title: text(),
    author: text(),
    status: text('tbr'),
    unit: text('pages'),
    length: numberOrNull(),
    position: number(),
    genres: texts(),
    rating: numberOrNull(),
    publisher: text(),
    ebook_url: textOrNull(),
    notes: longText(),
    date_started: textOrNull(),
    date_finished: textOrNull(),
    sessions: records(),
    quotes: records(),
    quote_target: recordOrNull(),
    has_cover: flag(),
    color: textOrNull(),
    properties: record(),
  },
  // Covers are stored by the client, which uses this id to copy the original's cover.
  serverFields: () => ({ copied_from: null }),
  // `copied_from` starts as null in a new book. Only copying a page replaces it, with the id of
  // the row it was copied from.
  copied: ({ id }) => ({ copied_from: id }),
}
