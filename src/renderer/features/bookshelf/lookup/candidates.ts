import type { VocabularyItem } from '@/components/ui/Pill'
import { api } from '@/lib/server/api'
import type { Book } from '../model'

/** A search result from the online catalogue. */
export interface BookCandidate {
  id: string
  title: string
  author: string
  publisher: string
  year: number | null
  pages: number | null
  subjects: readonly string[]
  coverId: number | null
  /** A small picture of the cover as a data URL; empty if there is none. */
  thumb: string
}

/** Whether the book lacks details that the catalogue may have. */
export const looksUnidentified = ({ cover, unit, length, publisher }: Book): boolean =>
  !cover || (unit === 'pages' && !length) || !publisher.trim()

/** Resolves to null when the catalogue cannot be reached. */
export async function findBooks(title: string, author: string): Promise<BookCandidate[] | null> {
  const query = new URLSearchParams({ title, author })
  try {
    const found = await api.get(`/api/book-lookup/search/?${query.toString()}`)
    return Array.isArray(found) ? (found as BookCandidate[]) : []
  } catch {
    return null
  }
}

export const hasCover = ({ coverId }: BookCandidate): boolean =>
  Number.isInteger(coverId) && Number(coverId) > 0

function dataUrlToBlob(dataUrl: string): Blob {
  const [head = '', body = ''] = dataUrl.split(',', 2)
  const type = /^data:([^;]+)/.exec(head)?.[1] ?? 'image/jpeg'
  return new Blob([Uint8Array.from(atob(body), (char) => char.charCodeAt(0))], { type })
}

/** Resolves to null when there is no cover, or when it cannot be loaded. */
export async function fetchCandidateCover(candidate: BookCandidate): Promise<Blob | null> {
  if (!hasCover(candidate)) return null
  try {
    const { dataUrl } = await api.get<{ dataUrl: string }>(`/api/book-lookup/cover/${candidate.coverId}/`)
    return dataUrlToBlob(dataUrl)
  } catch {
    return null
  }
}

/** Subjects that describe a copy or a collection instead of the book. */
const JUNK_SUBJECTS = new Set([
  'accessible book',
  'protected daisy',
  'in library',
  'internet archive wishlist',
  'overdrive',
  'large type books',
  'reading level',
  'lending library',
  'ebook',
  'text',
])

/** Makes "Non-fiction" and "Nonfiction" equal. */
const plain = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{M}\p{N}]/gu, '')

/** Returns the ids of the genres that are among the subjects. */
function matchGenres(genres: readonly VocabularyItem[], subjects: readonly string[]): string[] {
  const names = new Set(
    subjects.filter((subject) => !JUNK_SUBJECTS.has(subject.trim().toLowerCase())).map(plain),
  )
  return genres.filter(({ label }) => plain(label) && names.has(plain(label))).map(({ id }) => id)
}

/** Returns a patch that fills the empty fields of the book. The others stay as they are. */
export function applyCandidate(
  book: Book,
  { title, author, publisher, pages, subjects }: BookCandidate,
  genres: readonly VocabularyItem[],
): Partial<Book> {
  const patch: Partial<Book> = {}
  if (!book.title.trim() && title) patch.title = title
  if (!book.author.trim() && author) patch.author = author
  if (!book.publisher.trim() && publisher) patch.publisher = publisher
  if (book.unit === 'pages' && !book.length && pages && pages > 0) patch.length = pages
  const matched = book.genres.length === 0 ? matchGenres(genres, subjects) : []
  if (matched.length > 0) patch.genres = matched
  return patch
}

/** "publisher, length and cover" */
export function describeFill(patch: Partial<Book>, withCover: boolean): string {
  const names = Object.keys(patch).map((field) => (field === 'genres' ? 'genre' : field))
  if (withCover) names.push('cover')
  const last = names.pop() ?? ''
  return names.length > 0 ? `${names.join(', ')} and ${last}` : last
}
