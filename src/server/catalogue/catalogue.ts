import { createCache } from './cache.ts'
import { FIELDS, readCandidates, type Candidate } from './candidates.ts'
import { download } from './download.ts'

export interface Catalogue {
  /** Rejects when the catalogue does not respond in time. */
  search: (title: string, author: string) => Promise<Candidate[]>
  /** Resolves to the image as a data URL. Rejects when there is none. */
  cover: (id: number) => Promise<string>
  /** Aborts running requests, so that closing the server does not wait for them. */
  close: () => void
}

export interface CatalogueOptions {
  /** The address of a catalogue with the API of openlibrary.org. */
  books: string
  /** The address of its covers. */
  covers: string
  /** Time limits in milliseconds: for a search, for all its small images together, and for one large image. */
  timeouts: { search: number; thumbs: number; cover: number }
}

export const CATALOGUE: CatalogueOptions = {
  books: 'https://openlibrary.org',
  covers: 'https://covers.openlibrary.org',
  timeouts: { search: 8_000, thumbs: 2_500, cover: 10_000 },
}

const CANDIDATES = 8
const MB = 2 ** 20
const PICTURE = /^image\/(jpeg|png|gif|webp)\b/

export function createCatalogue(options: CatalogueOptions, now: () => number): Catalogue {
  const { books, covers, timeouts } = options
  const running = new Set<AbortController>()
  let closed = false
  const searches = createCache<Candidate[]>(30, now)
  const pictures = createCache<string>(10, now)

  /**
   * Runs `work` with a time limit. It has its own timer, since garbage collection can remove an `AbortSignal.timeout`
   * from a combined signal, and the limit with it.
   */
  async function withTimeout<Result>(ms: number, work: (signal: AbortSignal) => Promise<Result>) {
    const controller = new AbortController()
    if (closed) controller.abort()
    running.add(controller)
    const timer = setTimeout(() => controller.abort(), ms)
    try {
      return await work(controller.signal)
    } finally {
      clearTimeout(timer)
      running.delete(controller)
    }
  }

  async function picture(id: number, size: 'M' | 'L', limit: number, signal: AbortSignal) {
    // Without `default=false`, the service returns a blank image for a missing cover.
    const { type, body } = await download(`${covers}/b/id/${id}-${size}.jpg?default=false`, limit, signal)
    const [kind] = PICTURE.exec(type) ?? []
    if (!kind) throw new Error(`Cover ${id} is not an image.`)
    return `data:${kind};base64,${body.toString('base64')}`
  }

  async function find(title: string, author: string) {
    const query = new URLSearchParams({ fields: FIELDS, limit: String(CANDIDATES) })
    if (title) query.set('title', title)
    if (author) query.set('author', author)
    const address = `${books}/search.json?${query.toString()}`
    const { body } = await withTimeout(timeouts.search, (signal) => download(address, 4 * MB, signal))
    const found = readCandidates(JSON.parse(body.toString())).slice(0, CANDIDATES)
    return withTimeout(timeouts.thumbs, (signal) =>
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
      pictures.get(String(id), () =>
        withTimeout(timeouts.cover, (signal) => picture(id, 'L', 5 * MB, signal)),
      ),
    close() {
      closed = true
      for (const controller of running) controller.abort()
    },
  }
}
