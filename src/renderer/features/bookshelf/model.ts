import { randomId } from '@/lib/ids'
import type { PropertyValues } from '@/workspace/records/types'

export type BookStatus = 'tbr' | 'reading' | 'read' | 'abandoned'
/** What a book's length, bookmark and reading sessions count. */
export type BookUnit = 'pages' | 'minutes'

export interface ReadingSession {
  id: string
  date: string
  amount: number
}

export interface BookQuote {
  id: string
  text: string
  /** A page number or any other reference; empty when none. */
  page: string
  /** Written into a note already. */
  sent: boolean
  createdAt: string
}

/** Where a book's quotes are delivered. */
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
  /** A cover picture is kept on this machine under the book's id. */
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
