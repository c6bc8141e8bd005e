import { anyOf, oneOf, rowQuery, vocabulary } from '@/components/table/toolbar/rowQuery'
import { ascending, byName, missingLast } from '@/components/table/toolbar/sorting'
import { asDateOnly, todayISO, type DayLike } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { clamp01 } from '@/lib/percent'
import { inSpan, periodRange, type Period } from '@/lib/periods'
import { shortDuration } from '@/lib/time'
import type { PropertyValues } from '@/workspace/records/types'

export type BookStatus = 'tbr' | 'reading' | 'read' | 'abandoned'
/** The unit of a book's length, bookmark and reading sessions. */
export type BookUnit = 'pages' | 'minutes'

export interface ReadingSession {
  id: string
  date: string
  amount: number
  /** How far the session moved the bookmark. Set only if that was less than `amount`, at the end of the book. */
  moved?: number | undefined
}

export interface BookQuote {
  id: string
  text: string
  /** A page number or any other reference; empty when none. */
  page: string
  /** Whether the quote has been copied into a note. */
  sent: boolean
  createdAt: string
}

/** The notes page, and the note on it, that a book's quotes are copied to. */
export interface QuoteTarget {
  pageId: string
  pageName: string
  noteId: string | null
}

export interface Book {
  id: string
  title: string
  author: string
  publisher: string
  status: BookStatus
  unit: BookUnit
  length: number | null
  position: number
  genres: string[]
  rating: number | null
  link: string | null
  notes: string
  dateStarted: string | null
  dateFinished: string | null
  sessions: ReadingSession[]
  quotes: BookQuote[]
  quoteTarget: QuoteTarget | null
  /** Whether the book has a cover picture. It is stored only on this device. */
  cover: boolean
  color: string | null
  createdAt: string
  properties: PropertyValues
  isSample?: boolean | undefined
}

export function emptyBook(overrides: Partial<Book> = {}): Book {
  return {
    id: randomId('tmp-'),
    title: '',
    author: '',
    publisher: '',
    status: 'tbr',
    unit: 'pages',
    length: null,
    position: 0,
    genres: [],
    rating: null,
    link: null,
    notes: '',
    dateStarted: null,
    dateFinished: null,
    sessions: [],
    quotes: [],
    quoteTarget: null,
    cover: false,
    color: null,
    createdAt: new Date().toISOString(),
    properties: {},
    ...overrides,
  }
}

/** Copies a book, but neither its reading progress nor its cover. */
export function duplicateOf(book: Book): Book {
  const { id, createdAt, isSample } = emptyBook()
  return {
    ...book,
    id,
    createdAt,
    isSample,
    title: book.title && `${book.title} (copy)`,
    status: book.status === 'read' ? 'tbr' : book.status,
    position: 0,
    sessions: [],
    dateStarted: null,
    dateFinished: null,
    cover: false,
  }
}

export const emptyQuote = (text = '', page = ''): BookQuote => ({
  id: randomId('q-'),
  text: text.trim(),
  page: page.trim(),
  sent: false,
  createdAt: new Date().toISOString(),
})

// Statuses and units

interface StatusMeta {
  id: BookStatus
  label: string
  color: string
  rank: number
}

const TO_READ: StatusMeta = { id: 'tbr', label: 'To read', color: 'grey', rank: 0 }

export const STATUSES: readonly StatusMeta[] = [
  TO_READ,
  { id: 'reading', label: 'Reading', color: 'blue', rank: 1 },
  { id: 'read', label: 'Read', color: 'green', rank: 2 },
  { id: 'abandoned', label: 'Abandoned', color: 'red', rank: 3 },
]

/** Names that older versions stored. */
const LEGACY_STATUSES: ReadonlyMap<string, BookStatus> = new Map([
  ['to-read', 'tbr'],
  ['to_read', 'tbr'],
  ['dnf', 'abandoned'],
  ['done', 'read'],
])

export function statusMeta(id: string | null | undefined): StatusMeta {
  const current = LEGACY_STATUSES.get(id ?? '') ?? id
  return STATUSES.find((status) => status.id === current) ?? TO_READ
}
export const canonicalStatus = (id: string | null | undefined): BookStatus => statusMeta(id).id

interface UnitMeta {
  id: BookUnit
  label: string
  short: string
  color: string
}

const PAGES: UnitMeta = { id: 'pages', label: 'Pages', short: 'pp', color: 'sky' }
const MINUTES: UnitMeta = { id: 'minutes', label: 'Minutes', short: 'min', color: 'violet' }

export const UNITS: readonly UnitMeta[] = [PAGES, MINUTES]

export const unitMeta = (id: string | null | undefined): UnitMeta => (id === 'minutes' ? MINUTES : PAGES)

// Formatting and input

/** "12 pages", or "12" in short; minutes are always "1h 30m". */
export function formatAmount(amount: number | null | undefined, unit: string, long = true): string {
  if (amount === null || !Number.isFinite(amount)) return ''
  const count = Math.round(Number(amount))
  if (unit === 'minutes') return shortDuration(count) || '0m'
  if (!long) return String(count)
  return count === 1 ? '1 page' : `${count} pages`
}

const MAX_AMOUNT = 10_000_000

/** Reduces typed text to the digits of a whole number; empty if there are none. */
export function sanitiseAmount(text: string): string {
  const digits = text.replace(/\D/g, '')
  return digits && String(Math.min(Number(digits), MAX_AMOUNT))
}

/** Checks a typed e-book link. Only web addresses are accepted, and an empty text removes the link. */
export function sanitiseLink(text: string | null | undefined): { link: string | null; rejected: boolean } {
  const typed = text?.trim() ?? ''
  if (!typed) return { link: null, rejected: false }
  const link = /^[a-z][a-z\d+.-]*:/i.test(typed) ? typed : `https://${typed}`
  const accepted = URL.canParse(link) && /^https?:$/.test(new URL(link).protocol)
  return accepted ? { link, rejected: false } : { link: null, rejected: true }
}

export const titleOf = ({ title }: Pick<Book, 'title'>) => title.trim() || 'Untitled book'

// Progress

/** 0 to 1, or null when the length is not known. */
export function progressOf({ status, length, position }: Book): number | null {
  if (status === 'read') return 1
  return length !== null && length > 0 ? clamp01(position / length) : null
}

export const remainingOf = ({ length, position }: Book): number | null =>
  length !== null && length > 0 ? Math.max(0, length - position) : null

// Changes. Each function returns a patch for the book, which is empty if there is nothing to do.

/** Sets the status, and the dates and the bookmark that follow from it. */
export function withStatusEffects(status: string, book: Partial<Book> = {}): Partial<Book> {
  const patch: Partial<Book> = { status: canonicalStatus(status) }
  const begun = patch.status === 'reading' || patch.status === 'read'
  if (begun && !book.dateStarted) patch.dateStarted = todayISO()
  if (patch.status === 'read') {
    if (!book.dateFinished) patch.dateFinished = todayISO()
    if (book.length && (book.position ?? 0) < book.length) patch.position = book.length
  } else if (book.dateFinished) patch.dateFinished = null
  return patch
}

/** Sets or clears the finish date, and changes the status to match. */
export function withFinishDay(day: string | null, book: Book): Partial<Book> {
  if (day) return { ...withStatusEffects('read', book), dateFinished: day }
  return { ...(book.status === 'read' && withStatusEffects('reading', book)), dateFinished: null }
}

const typedAmount = (text: string) => Math.max(0, Number(text)) || 0

/** Sets the bookmark from typed text, at most to the end of the book. */
export function withPosition(text: string, { length }: Pick<Book, 'length'>): Pick<Book, 'position'> {
  return { position: Math.min(typedAmount(text), length || Infinity) }
}

export const withLength = (text: string): Pick<Book, 'length'> => ({ length: typedAmount(text) || null })

/** Logs a reading session. This also starts an unread book, and finishes one whose end is reached. */
export function withSession(book: Book, amount: number, day?: DayLike): Partial<Book> {
  const session: ReadingSession = {
    id: randomId('s-', 6),
    date: asDateOnly(day) ?? todayISO(),
    amount: Math.max(0, Math.round(amount) || 0),
  }
  if (session.amount === 0) return {}
  const { length, status } = book
  const reached = book.position + session.amount
  const position = length ? Math.min(reached, length) : reached
  if (position < reached) session.moved = position - book.position
  const patch: Partial<Book> = { sessions: [...book.sessions, session], position }
  if (status === 'tbr') Object.assign(patch, withStatusEffects('reading', book))
  if (status !== 'read' && length && reached >= length)
    Object.assign(patch, withStatusEffects('read', { ...book, ...patch }))
  return patch
}

/** Deletes a session, and moves the bookmark back by it. */
export function withoutSession(book: Book, sessionId: string): Partial<Book> {
  const session = book.sessions.find(({ id }) => id === sessionId)
  if (!session) return {}
  return {
    sessions: book.sessions.filter((each) => each !== session),
    position: Math.max(0, book.position - (session.moved ?? session.amount)),
  }
}

/**
 * Adjusts a merged patch that adds or deletes reading sessions. Other reading may have moved the bookmark in the
 * meantime, so it moves by the same amount as before, not to the same position.
 */
export function withBookmark(
  patch: Partial<Book>,
  { position, length }: Book,
  before: Partial<Book>,
  after: Partial<Book>,
): Partial<Book> {
  const moved = (after.position ?? 0) - (before.position ?? 0)
  if (!patch.sessions || moved === 0 || position === before.position) return patch
  return { ...patch, position: Math.max(0, Math.min(position + moved, length || Infinity)) }
}

// Periods

/** A missing day is in no period, not even in "all". */
export const inPeriod = (day: string | null, period: Period, today: DayLike = todayISO()): boolean =>
  Boolean(day) && inSpan(day ?? '', periodRange(period, asDateOnly(today) ?? todayISO()))

// Search, filters and sorts

export interface BookFilters {
  statuses: readonly string[]
  genres: readonly string[]
  rating: string | null
  finished: string | null
}

const atLeast = (stars: number) => (book: Book) => (book.rating ?? 0) >= stars
const finishedIn = (period: Period) => (book: Book, today: DayLike) =>
  inPeriod(book.dateFinished, period, today)

const surname = (name: string) => name.trim().toLowerCase().split(/\s+/).at(-1)

export const BOOK_QUERY = rowQuery<Book, BookFilters>({
  texts: ({ title, author, notes }) => [title, author, notes],
  valueIds: ({ genres }) => genres,
  filters: {
    statuses: anyOf('Status', STATUSES, ({ status }) => [status]),
    genres: anyOf('Genre', vocabulary, ({ genres }) => genres),
    rating: oneOf('Rating', [
      { id: '5', label: '5 stars', passes: ({ rating }) => rating === 5 },
      { id: '4', label: '4 stars and up', passes: atLeast(4) },
      { id: '3', label: '3 stars and up', passes: atLeast(3) },
      { id: 'none', label: 'Unrated', passes: ({ rating }) => !rating },
    ]),
    finished: oneOf('Finished', [
      { id: 'month', label: 'Finished this month', passes: finishedIn('month') },
      { id: 'year', label: 'Finished this year', passes: finishedIn('year') },
      { id: 'open', label: 'Not finished', passes: ({ dateFinished }) => !dateFinished },
    ]),
  },
  sorts: {
    title: { label: 'Title', compare: missingLast(({ title }) => title, byName) },
    author: { label: 'Author', compare: missingLast(({ author }) => surname(author), byName) },
    status: { label: 'Status', compare: ascending(({ status }) => statusMeta(status).rank) },
    progress: { label: 'Progress', compare: missingLast(progressOf) },
    rating: { label: 'Rating', compare: missingLast(({ rating }) => rating) },
    started: { label: 'Date started', compare: missingLast(({ dateStarted }) => dateStarted) },
    finished: { label: 'Date finished', compare: missingLast(({ dateFinished }) => dateFinished) },
    added: { label: 'Added', compare: ascending(({ createdAt }) => createdAt) },
  },
  defaultSorts: [{ field: 'added', dir: 'desc' }],
  rank: ({ status }) => Number(status === 'read' || status === 'abandoned'),
})
