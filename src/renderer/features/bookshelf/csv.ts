/*
 * Turns books into CSV text and back. One list of columns serves both directions, and each column
 * names its heading, its field, the kind of its cells and further headings that an import accepts.
 * Sessions and quotes hold several items in one cell, so each has its own pair of writer and
 * reader, which must be changed together or exported files no longer read back.
 */
import { parseCount, parseNumber } from '@/components/page/csv/cells'
import { rowsToCsv, type CsvColumn } from '@/components/page/csv/columns'
import { choice, day, labels, parsed, text, type CellKind } from '@/components/page/csv/kinds'
import { items } from '@/components/page/csv/items'
import { momentReader } from '@/components/page/csv/moments'
import { rowsFromCsv } from '@/components/page/csv/rowsFromCsv'
import { dayOf } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import {
  emptyBook,
  emptyQuote,
  sanitiseLink,
  STATUSES,
  UNITS,
  type Book,
  type BookQuote,
  type ReadingSession,
} from './model'
import type { BookshelfSettings } from './settings'

type CsvSettings = Pick<BookshelfSettings, 'genres'>

/**
 * Reads 0 as unknown, since other programs write it so. A number out of range is reported, and the field keeps its
 * value.
 */
const number = <None extends 0 | null>(
  parse: (cell: string) => number | null,
  empty: None,
  max = Infinity,
): CellKind<number | None> => ({
  // Both 0 and null become an empty cell, which `read` turns back into `empty`.
  write: (value) => value || null,
  // An empty cell counts as 0 and gives `empty` without a report. For the rating, with a `max` of
  // 5, '4 stars' gives 4, while 8 is reported.
  read: (_, noteUnreadable) => (cell) => {
    const value = cell ? parse(cell) : 0
    if (value === 0) return empty
    return value !== null && value >= 1 && value <= max ? value : noteUnreadable('number')
  },
})

const sessions = items<ReadingSession>({
  what: 'session',
  write: ({ date, amount }) => `${date}: ${amount}`,
  reader(parts) {
    // Splits at the last colon, because the count may not contain one. '2026-03-01 10:30: 25'
    // gives the day '2026-03-01 10:30' and the count ' 25'. Text without a colon gives an empty
    // list, and the item is then dropped.
    const split = (part: string) => /^(.*?):([^:]*)$/s.exec(part)?.slice(1) ?? []
    // The reader sees all days of the cell at once, before the first one is read.
    const readDay = momentReader(parts.map((part) => split(part)[0] ?? ''))
    return (part) => {
      const [day = '', count = ''] = split(part)
      const [date, amount] = [readDay(day), parseCount(count)]
      // A session needs a readable day and an amount above 0, otherwise it is null. The id is new,
      // since the file holds none.
      return date && amount && amount > 0 ? { id: randomId('s-', 6), date: dayOf(date), amount } : null
    }
  },
  name: ({ date, amount }) => `${date} ${amount}`,
  own: ['id', 'moved'],
})

/**
 * Line breaks and the spaces around them become one space, so 'out\n  of' gives 'out of'.
 */
const oneLine = (quote: string) => quote.replace(/\s*[\r\n]+\s*/g, ' ')

const quotes = items<BookQuote>({
  what: 'quote',
  // Quotes may contain the characters that separate the items of other lists.
  separator: ' | ',
  // A quote from page 12 becomes 'Snow (p. 12)'. Without a page, the bracket is left out together
  // with the space before it.
  write: ({ text: quote, page }) => [oneLine(quote), page && `(p. ${page})`].filter(Boolean).join(' '),
  reader: () => (part) => {
    // Only a bracket at the very end that starts with 'p.' is taken as the page. '(So it ends) (p.
    // ch. 3)' gives the page 'ch. 3', while 'Snow; nothing else (he said)' stays whole.
    const placed = /^(.*?)\s*\(\s*p\.\s*([^)]*)\)$/is.exec(part)
    return placed ? emptyQuote(placed[1], placed[2]) : emptyQuote(part)
  },
  name: ({ text: quote }) => oneLine(quote),
  own: ['id', 'text', 'sent', 'createdAt'],
})

const columnsOf = ({ genres }: CsvSettings): readonly CsvColumn<Book>[] => [
  ['Title', 'title', text, 'book', 'name'],
  ['Author', 'author', text, 'by'],
  ['Status', 'status', choice('status', STATUSES, 'tbr')],
  ['Unit', 'unit', choice('unit', UNITS, 'pages')],
  ['Length', 'length', number(parseCount, null), 'pages', 'total'],
  ['Position', 'position', number(parseCount, 0), 'bookmark', 'page'],
  ['Genres', 'genres', labels(genres), 'genre'],
  ['Rating', 'rating', number(parseNumber, null, 5), 'stars'],
  ['Started', 'dateStarted', day, 'date started'],
  ['Finished', 'dateFinished', day, 'date finished'],
  ['Publisher', 'publisher', text],
  ['Link', 'link', parsed('link', (cell) => sanitiseLink(cell).link, null), 'url', 'ebook'],
  ['Sessions', 'sessions', sessions, 'log'],
  ['Quotes', 'quotes', quotes, 'quote'],
  ['Notes', 'notes', text, 'note'],
]

export const booksToCsv = (books: readonly Book[], settings: CsvSettings) =>
  rowsToCsv(columnsOf(settings), books)

export function booksFromCsv(file: string, settings: CsvSettings) {
  // The shelf shows the newest books first. Books with the same time keep the order of the file.
  const createdAt = new Date().toISOString()
  // A file needs a Title column, and the other columns may be missing.
  return rowsFromCsv<Book>(file, {
    columns: columnsOf(settings),
    needsOneOf: ['Title'],
    aim: 'import as a book',
    // `fields` come after `createdAt`, and whatever the file lacks is filled in by `emptyBook`.
    createRow: (fields) => emptyBook({ createdAt, ...fields }),
    identityOf: ({ title, author }) => [title, author],
  })
}
