import { createCache } from './cache.ts'
import { FIELDS, readCandidates, type Candidate } from './candidates.ts'
import { download } from './download.ts'

export interface Catalogue {
  /** Fails when the catalogue does not answer in time. */
  search: (title: string, author: string) => Promise<Candidate[]>
  /** The picture as a data address; fails when there is none. */
  cover: (id: number) => Promise<string>
  /** Ends what is still on its way, so that nobody waits for it. */
  close: () => void
}

export interface CatalogueOptions {
  /** The address of a catalogue that answers as openlibrary.org does. */
  books: string
  /** The address of its covers. */
  covers: string
  /** Milliseconds that a search may take, all small pictures after it, and one large picture. */
  patience: { search: number; thumbs: number; cover: number }
}

export const CATALOGUE: CatalogueOptions = {
  books: 'https://openlibrary.org',
  covers: 'https://covers.openlibrary.org',
  patience: { search: 8_000, thumbs: 2_500, cover: 10_000 },
}

const CANDIDATES = 8
const MB = 2 ** 20
const PICTURE = /^image\/(jpeg|png|gif|webp)\b/

export function createCatalogue(options: CatalogueOptions, now: () => number): Catalogue {
  const { books, covers, patience } = options
  const running = new Set<AbortController>()
  let closed = false
  const searches = createCache<Candidate[]>(30, now)
  const pictures = createCache<string>(10, now)

  /** With a timer of its own: garbage collection takes `AbortSignal.timeout` out of a combined signal, and its limit too. */
  async function within<Result>(ms: number, work: (signal: AbortSignal) => Promise<Result>) {
    const limit = new AbortController()
    if (closed) limit.abort()
    running.add(limit)
    const timer = setTimeout(() => limit.abort(), ms)
    try {
      return await work(limit.signal)
    } finally {
      clearTimeout(timer)
      running.delete(limit)
    }
  }

  async function picture(id: number, size: 'M' | 'L', limit: number, signal: AbortSignal) {
    // Unless told otherwise, the service answers a blank picture for one that it does not have.
    const { type, body } = await download(`${covers}/b/id/${id}-${size}.jpg?default=false`, limit, signal)
    const [kind] = PICTURE.exec(type) ?? []
    if (!kind) throw new Error(`cover ${id} is no picture`)
    return `data:${kind};base64,${body.toString('base64')}`
  }

  async function find(title: string, author: string) {
    const query = new URLSearchParams({ fields: FIELDS, limit: String(CANDIDATES) })
    if (title) query.set('title', title)
    if (author) query.set('author', author)
    const address = `${books}/search.json?${query.toString()}`
    const { body } = await within(patience.search, (signal) => download(address, 4 * MB, signal))
    const found = readCandidates(JSON.parse(body.toString())).slice(0, CANDIDATES)
    return within(patience.thumbs, (signal) =>
      Promise.all(
        found.map(async (candidate) => {
          if (candidate.coverId === null) return candidate
          const thumb = await picture(candidate.coverId, 'M', MB / 4, signal).catch(() => '')
          return { ...candidate, thumb }
        }),
      ),
    )
  }

  return {
    search: (title, author) => searches.get(`${title}\n${author}`, () => find(title, author)),
    cover: (id) =>
      pictures.get(String(id), () => within(patience.cover, (signal) => picture(id, 'L', 5 * MB, signal))),
    close() {
      closed = true
      for (const limit of running) limit.abort()
    },
  }
}
