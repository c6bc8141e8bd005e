/*
 * Tests the catalogue lookup, first the pure matching functions and then the rendered component.
 * For the component, `fetch` is replaced by one that records each request and leaves it pending
 * until the test answers it. That gap lets a test rerender with a changed book while a search or a
 * cover is under way. `requests` and `onPatch` are shared by the tests and emptied before each
 * one.
 */
import { act, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { settle } from '../../../../../test/renderer/heldServer'
import { covers } from '../covers'
import { emptyBook, type Book } from '../model'
import { SEED_GENRES } from '../settings'
import { BookLookup } from './BookLookup'
import { applyCandidate, describeFill, hasCover, looksUnidentified, type BookCandidate } from './candidates'

/**
 * The subjects mix a genre spelt without its hyphen, an entry that is to be ignored and a name in
 * Cyrillic script.
 */
const kiln: BookCandidate = {
  id: '/works/1',
  title: 'The Quiet Kiln',
  author: 'Ada Moreau',
  publisher: 'Harbour Press',
  year: 1984,
  pages: 320,
  subjects: ['Nonfiction', 'Accessible book', 'Science fiction', 'Романы'],
  coverId: 9,
  thumb: '',
}
/**
 * Leaves the genres out, so a book made from it can still receive one.
 */
const complete = { title: 'Mine', author: 'Me', publisher: 'Us', length: 5, cover: true }

// The expected text lists the fields in the order in which applyCandidate sets them. A publisher
// of ' ' counts as empty, a book in minutes takes no page count, and a cover id of -1 means no
// cover. In the last row, 0 pages fill nothing, while 'FICTION ' matches despite its capitals and
// trailing blank.
test.each<[Partial<Book>, Partial<BookCandidate>, string]>([
  [{}, {}, 'title, author, publisher, length, genre and cover'],
  [{ ...complete, genres: ['poetry'] }, {}, ''],
  [{ ...complete, publisher: ' ', genres: ['poetry'] }, {}, 'publisher'],
  [{ ...complete, cover: false, length: 0 }, { subjects: ['Accessible book'] }, 'length and cover'],
  [{ ...complete, cover: false, length: null, unit: 'minutes' }, { subjects: [], coverId: -1 }, ''],
  [{ ...complete, length: null }, { pages: 0, subjects: ['FICTION '] }, 'genre'],
])('fills only the empty fields of a book with %o', (fields, offered, filled) => {
  const book = emptyBook(fields)
  const candidate = { ...kiln, ...offered }
  const patch = applyCandidate(book, candidate, SEED_GENRES)
  expect(describeFill(patch, !book.cover && hasCover(candidate))).toBe(filled)
})

test('subjects match genres by the whole name, in any script', () => {
  // 'Non-fiction' and 'Nonfiction' both reduce to 'nonfiction', but 'Sci-fi' becomes 'scifi' and
  // does not equal 'sciencefiction'. The matches keep the order of this list, not that of the
  // subjects.
  const genres = ['Стихи', 'Non-fiction', 'Sci-fi', 'Романы'].map((id) => ({ id, label: id, color: 'red' }))
  expect(applyCandidate(emptyBook(complete), kiln, genres)).toEqual({ genres: ['Non-fiction', 'Романы'] })
})

test.each<[Partial<Book>, boolean]>([
  [complete, false],
  [{ ...complete, length: null }, true],
  [{ ...complete, length: null, unit: 'minutes' }, false],
  [{ ...complete, publisher: ' ' }, true],
  [{ ...complete, cover: false }, true],
])('offers to look up a book with %o: %s', (fields, expected) => {
  expect(looksUnidentified(emptyBook(fields))).toBe(expected)
})

/**
 * In order of sending, so `requests.at(-1)` is the search after a click on 'Find' and the cover
 * after a click on a result.
 */
const requests: { path: string; answer: (body: unknown) => Promise<void> }[] = []
const onPatch = vi.fn()
const lookupFor = (book: Book) => (
  <BookLookup book={book} idOf={() => 'b1'} genres={SEED_GENRES} onPatch={onPatch} />
)
const find = () => screen.getByRole('button', { name: 'Find' })

beforeEach(() => {
  requests.length = 0
  onPatch.mockReset()
  vi.stubGlobal('fetch', (url: string) => {
    const { pathname, search } = new URL(url)
    return new Promise<Response>((resolve) =>
      requests.push({
        path: pathname + search,
        // Wrapped in `act` so that the state changes set off by the reply are applied before the
        // test goes on.
        answer: (body) =>
          act(async () => {
            // A null body stands for a failing server and is sent with status 500. An empty array
            // is a successful search without results.
            resolve(new Response(JSON.stringify(body), { status: body === null ? 500 : 200 }))
            await settle()
          }),
      }),
    )
  })
  // Image decoding and encoding get fixed results, so the cover expected in storage is the canvas
  // output and not the bytes of the reply.
  vi.stubGlobal('createImageBitmap', () => Promise.resolve({ width: 2, height: 3, close: () => undefined }))
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/jpeg;base64,kiln')
})

test('a picked result fills the fields that are still empty when its cover has loaded', async () => {
  const user = userEvent.setup()
  const book = emptyBook({ id: 'tmp-1', title: 'Quiet + Kiln' })
  const { rerender } = render(lookupFor(book))
  await user.click(find())
  // The blank is encoded as '+' and the typed plus sign as '%2B', so the two stay distinct. An
  // empty author is sent too.
  expect(requests[0]?.path).toBe('/api/book-lookup/search/?title=Quiet+%2B+Kiln&author=')
  await requests[0]?.answer([kiln])
  await user.click(screen.getByRole('button', { name: /^The Quiet Kiln.*Fills author/ }))
  expect(requests[1]?.path).toBe('/api/book-lookup/cover/9/')

  // Changes the book between the click and the arrival of the cover. The result still offered the
  // publisher when it was clicked, but the patch must leave it out.
  rerender(lookupFor({ ...book, publisher: 'Typed meanwhile' }))
  await requests[1]?.answer({ dataUrl: 'data:image/png;base64,AAAA' })
  expect(onPatch.mock.calls).toEqual([
    [{ author: 'Ada Moreau', length: 320, genres: ['non-fiction'], cover: true }],
  ])
  // The book's own id is 'tmp-1'; the cover is stored under the id that `idOf` returns.
  expect(covers.read('b1')).toBe('data:image/jpeg;base64,kiln')
  expect(find()).toBeVisible()
})

test('keeps a cover that the user picks in the meantime, and leaves out one that cannot be loaded', async () => {
  const user = userEvent.setup()
  const book = emptyBook({ ...complete, genres: ['poetry'], publisher: '', cover: false })
  const { rerender } = render(lookupFor(book))
  for (const [now, body] of [
    [{ ...book, cover: true }, { dataUrl: 'data:image/png;base64,AAAA' }],
    [book, null],
  ] as const) {
    // Puts back the book without a cover, because the first round ends with one that has it.
    rerender(lookupFor(book))
    await user.click(find())
    await requests.at(-1)?.answer([kiln])
    await user.click(screen.getByRole('button', { name: /^The Quiet Kiln/ }))
    rerender(lookupFor(now))
    await requests.at(-1)?.answer(body)
  }
  // One patch for each round, both without `cover`: first the user's picture has precedence, then
  // the download fails.
  expect(onPatch.mock.calls).toEqual([[{ publisher: 'Harbour Press' }], [{ publisher: 'Harbour Press' }]])
  expect(covers.read('b1')).toBeNull()
})

test('needs a title or an author to search, and shows whether nothing was found or the search has failed', async () => {
  const user = userEvent.setup()
  // One character is left after trimming, below the minimum of two for title and author together.
  const { rerender } = render(lookupFor(emptyBook({ title: ' A ' })))
  expect(find()).toHaveAttribute('title', 'Type a title or an author first')
  await user.click(find())
  expect(requests).toEqual([])
  rerender(lookupFor(emptyBook({ author: 'Li' })))
  await user.click(find())
  // Clicks again while the first search is pending, which must not send a second request.
  await user.click(find())
  expect(requests).toHaveLength(1)
  await requests[0]?.answer(null)
  expect(screen.getByRole('alert')).toHaveTextContent(/^The catalogue could not be reached\./)
  await user.click(screen.getByRole('button', { name: 'Try again' }))
  await requests[1]?.answer([])
  expect(screen.queryByRole('alert')).toBeNull()
  expect(screen.getByText(/^Nothing found\./)).toBeVisible()
  await user.click(screen.getByRole('button', { name: 'Close' }))
  expect(screen.queryByText(/^Nothing found\./)).toBeNull()
})
