import {
  joinList,
  labelOf,
  matchOption,
  optionReader,
  parseCsvObjects,
  parseNumber,
  splitList,
  toCsv,
  type CsvValue,
} from '@/components/page/csv'
import { randomId } from '@/lib/ids'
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

type Vocabulary = Pick<BookshelfSettings, 'genres'>

/** What each column of a books file holds. */
const BOOK_COLUMNS: readonly (readonly [
  header: string,
  write: (book: Book, page: Vocabulary) => CsvValue,
])[] = [
  ['Title', ({ title }) => title],
  ['Author', ({ author }) => author],
  ['Status', ({ status }) => labelOf(status, STATUSES)],
  ['Unit', ({ unit }) => labelOf(unit, UNITS)],
  ['Length', ({ length }) => length],
  ['Position', ({ position }) => position || null],
  ['Genres', (book, { genres }) => joinList(book.genres.map((id) => labelOf(id, genres)))],
  ['Rating', ({ rating }) => rating],
  ['Started', ({ dateStarted }) => dateStarted],
  ['Finished', ({ dateFinished }) => dateFinished],
  ['Publisher', ({ publisher }) => publisher],
  ['Link', ({ link }) => link],
  ['Sessions', ({ sessions }) => joinList(sessions.map(({ date, amount }) => `${date}: ${amount}`))],
  ['Quotes', ({ quotes }) => quotes.map(writeQuote).filter(Boolean).join(QUOTE_END)],
  ['Notes', ({ notes }) => notes],
]

/** A quotation holds the marks that part the items of other lists. */
const QUOTE_END = ' | '

const writeQuote = ({ text, page }: BookQuote) =>
  [text.replace(/\s*[\r\n]+\s*/g, ' '), page && `(p. ${page})`].filter(Boolean).join(' ')

function readQuote(part: string): BookQuote {
  const placed = /^(.*?)\s*\(\s*p\.\s*([^)]*)\)$/is.exec(part)
  return placed ? emptyQuote(placed[1], placed[2]) : emptyQuote(part)
}

const readQuotes = (cell: string) =>
  cell
    .split(QUOTE_END)
    .filter((part) => part.trim())
    .map((part) => readQuote(part.trim()))

function readSession(item: string): ReadingSession[] {
  const [day = '', amount] = item.split(':')
  const date = day.trim().slice(0, 10)
  const read = within(parseNumber(amount), 1)
  return /^\d{4}-\d\d-\d\d$/.test(date) && read !== null
    ? [{ id: randomId('s-', 6), date, amount: read }]
    : []
}

/** A number that its field cannot hold is none. */
const within = (number: number | null, least: number, most = Infinity) =>
  number !== null && number >= least && number <= most ? number : null

export function booksToCsv(books: readonly Book[], page: Vocabulary): string {
  return toCsv(
    BOOK_COLUMNS.map(([header]) => header),
    books.map((book) => BOOK_COLUMNS.map(([, write]) => write(book, page))),
  )
}

/** Throws with a message for the user when the file holds no books. */
export function booksFromCsv(text: string, page: Vocabulary): Book[] {
  const { rows, has, lookup } = parseCsvObjects(text)
  if (rows.length === 0) throw new Error('That file has no rows in it.')
  if (!has('title', 'book', 'name'))
    throw new Error('That file has no Title column, so there is nothing to import as a book.')

  // The newest stand first on the shelf: all of one moment keep the order of the file.
  const createdAt = new Date().toISOString()
  const readGenres = optionReader(page.genres)
  return rows.map((row) => {
    const read = (...names: string[]) => lookup(row, ...names)
    return emptyBook({
      title: read('title', 'book', 'name'),
      author: read('author', 'by'),
      status: matchOption(read('status'), STATUSES, 'tbr') as Book['status'],
      unit: matchOption(read('unit'), UNITS, 'pages') as Book['unit'],
      length: within(parseNumber(read('length', 'pages', 'total')), 1),
      position: within(parseNumber(read('position', 'bookmark', 'page')), 0) ?? 0,
      genres: readGenres(read('genres', 'genre')),
      rating: within(parseNumber(read('rating', 'stars')), 1, 5),
      dateStarted: read('started', 'date started') || null,
      dateFinished: read('finished', 'date finished') || null,
      publisher: read('publisher'),
      link: sanitiseLink(read('link', 'url', 'ebook')).link,
      sessions: splitList(read('sessions', 'log')).flatMap(readSession),
      quotes: readQuotes(read('quotes', 'quote')),
      notes: read('notes', 'note'),
      createdAt,
    })
  })
}
