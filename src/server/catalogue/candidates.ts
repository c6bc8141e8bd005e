/** A book from the catalogue, in the form that the client expects. */
export interface Candidate {
  id: string
  title: string
  author: string
  publisher: string
  year: number | null
  pages: number | null
  subjects: string[]
  coverId: number | null
  /** A small image of the cover as a data URL, or an empty text. */
  thumb: string
}

/** The fields to request: those of the work, and those of the edition that matches the search best. */
export const FIELDS = [
  'key',
  'title',
  'author_name',
  'first_publish_year',
  'number_of_pages_median',
  'subject',
  'cover_i',
  'editions',
  'editions.title',
  'editions.publisher',
  'editions.publish_year',
  'editions.cover_i',
].join(',')

type Fields = Record<string, unknown>

const record = (value: unknown) => (typeof value === 'object' && value !== null ? (value as Fields) : {})
const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const texts = (value: unknown) => list(value).filter((item) => typeof item === 'string')
const count = (value: unknown) =>
  Number.isInteger(value) && (value as number) > 0 ? (value as number) : null

function candidate(work: Fields): Candidate {
  const edition = record(list(record(work['editions'])['docs'])[0])
  const [title = ''] = texts([edition['title'], work['title']])
  return {
    id: texts([work['key']])[0] ?? '',
    title,
    author: texts(work['author_name']).join(', '),
    publisher: texts(edition['publisher'])[0] ?? '',
    year: count(list(edition['publish_year'])[0]) ?? count(work['first_publish_year']),
    pages: count(work['number_of_pages_median']),
    subjects: texts(work['subject']),
    coverId: count(edition['cover_i']) ?? count(work['cover_i']),
    thumb: '',
  }
}

export function readCandidates(response: unknown): Candidate[] {
  const { docs } = record(response)
  if (!Array.isArray(docs)) throw new Error('The catalogue sent no list of books.')
  return docs.map((work) => candidate(record(work)))
}
