/*
 * Tests the pure functions of the book model: formatting, cleaning of typed input, changes to the
 * reading progress, and the query behind search, filters and sorts. The change functions return
 * patches, so those tests merge the patch into a book before they look at the outcome.
 */
import { expect, test } from 'vitest'
import { todayISO } from '@/lib/dates'
import {
  BOOK_QUERY,
  emptyBook,
  formatAmount,
  sanitiseAmount,
  sanitiseLink,
  withFinishDay,
  withoutSession,
  withSession,
  withStatusEffects,
  type Book,
} from './model'

/**
 * The model reads the current day by itself, so expected dates are compared with this value
 * instead of a fixed one.
 */
const today = todayISO()

// Rounding comes before the split into hours, so 119.7 minutes become 120 and read '2h', not '1h
// 60m'. Zero still yields a text, while null yields none.
test.each([
  [1, 'pages', '1 page'],
  [0, 'pages', '0 pages'],
  [45, 'minutes', '45m'],
  [60, 'minutes', '1h'],
  [90, 'minutes', '1h 30m'],
  [119.7, 'minutes', '2h'],
  [0, 'minutes', '0m'],
  [null, 'minutes', ''],
])('formats %j %s as %j', (amount, unit, text) => expect(formatAmount(amount, unit)).toBe(text))

// Everything but digits is dropped, and the conversion to a number removes leading zeros and
// applies the cap.
test.each([
  ['1,250', '1250'],
  ['007', '7'],
  ['abc', ''],
  ['99999999999', '10000000'],
])('an amount typed as %j becomes %j', (typed, text) => expect(sanitiseAmount(typed)).toBe(text))

test.each([
  [' ', null, false],
  ['example.org/a b', 'https://example.org/a b', false],
  ['HTTP://Example.org', 'HTTP://Example.org', false],
  ['mailto:a@example.org', null, true],
  ['javascript:alert(1)', null, true],
  ['example.org:8080', null, true],
  ['no host.org', null, true],
])('the link %j is stored as %j', (typed, link, rejected) =>
  expect(sanitiseLink(typed)).toEqual({ link, rejected }),
)

// Each row has a name, the starting fields, the change and the fields expected afterwards. In the
// abandoned book, 280 + 50 passes 300, so the bookmark stops at 300 and the status becomes 'read'.
// The session of 29.6 is logged as 30.
test.each<[string, Partial<Book>, (book: Book) => Partial<Book> | null, Partial<Book>]>([
  [
    'finishing a book moves the bookmark to its end',
    { status: 'reading', length: 300, position: 120, dateStarted: '2026-01-05' },
    (book) => withStatusEffects('read', book),
    { status: 'read', position: 300, dateStarted: '2026-01-05', dateFinished: today },
  ],
  [
    'reopening a book leaves the bookmark at its end',
    { status: 'read', length: 300, position: 300, dateStarted: '2026-01-05', dateFinished: '2026-02-01' },
    (book) => withStatusEffects('reading', book),
    { status: 'reading', position: 300, dateStarted: '2026-01-05', dateFinished: null },
  ],
  [
    'the first session starts a book today, even if it took place earlier',
    {},
    (book) => withSession(book, 29.6, '2026-01-05'),
    { status: 'reading', position: 30, dateStarted: today, dateFinished: null },
  ],
  [
    'the last pages finish an abandoned book',
    { status: 'abandoned', length: 300, position: 280, dateStarted: '2026-01-05' },
    (book) => withSession(book, 50),
    { status: 'read', position: 300, dateFinished: today },
  ],
  [
    'deleting a session moves the bookmark back, but not below 0',
    { status: 'reading', position: 25, sessions: [{ id: 's', date: '2026-01-05', amount: 40 }] },
    (book) => withoutSession(book, 's'),
    { status: 'reading', position: 0, sessions: [] },
  ],
  [
    'setting a finish date finishes the book',
    { status: 'reading', length: 300, dateStarted: '2026-01-05' },
    (book) => withFinishDay('2026-02-01', book),
    { status: 'read', position: 300, dateFinished: '2026-02-01' },
  ],
  [
    'clearing the finish date leaves an abandoned book abandoned',
    { status: 'abandoned', dateFinished: '2026-02-01' },
    (book) => withFinishDay(null, book),
    { status: 'abandoned', dateFinished: null },
  ],
])('%s', (_, fields, change, after) => {
  const book = emptyBook(fields)
  // Compares only the fields named in `after`, so a row can leave out the ones it is not about.
  expect({ ...book, ...change(book) }).toMatchObject(after)
})

test('deleting a session that went past the end moves the bookmark back to where it was', () => {
  // 180 + 200 would be 380, so the bookmark stops at 300 and the session records that it moved
  // 120. Deleting it gives 300 - 120 = 180; subtracting the full 200 would give 100.
  const book = emptyBook({ status: 'reading', length: 300, position: 180 })
  const logged = { ...book, ...withSession(book, 200) }
  expect(logged.position).toBe(300)
  expect(withoutSession(logged, logged.sessions[0]?.id ?? '').position).toBe(180)
})

test('a session without an amount is not logged', () => {
  // NaN is turned into 0 before the check, so both cases return an empty patch instead of a
  // session of zero.
  expect([0, NaN].map((amount) => withSession(emptyBook(), amount))).toEqual([{}, {}])
})

test('sorts books by surname, finds them by genre, and can put finished ones last', () => {
  // The titles identify the books in the results below, with the empty string standing for the
  // first one.
  const shelf = [
    emptyBook({ title: '', author: 'Jane Austen', status: 'read' }),
    emptyBook({ title: 'B', author: 'Žofie Ábel', status: 'abandoned', genres: ['sci-fi'] }),
    emptyBook({ title: 'C', rating: 4, dateFinished: today }),
  ]
  const titles = (sorts: unknown, ranked = false) =>
    BOOK_QUERY.sort(shelf, sorts, ranked).map(({ title }) => title)
  // 'Ábel' comes before 'Austen', which a comparison by character code would reverse. The book
  // without an author goes last.
  expect(titles('author')).toEqual(['B', '', 'C'])
  expect(titles('title')).toEqual(['B', 'C', ''])
  // Descending order turns the whole list round, so the missing title now comes first.
  expect(titles([{ field: 'title', dir: 'desc' }])).toEqual(['', 'C', 'B'])
  // The rank depends on the status alone: 'read' and 'abandoned' go last, while 'C' stays in front
  // although it has a finish date.
  expect(titles([], true)).toEqual(['C', '', 'B'])

  const found = (filters: object) =>
    shelf
      .filter((book) => BOOK_QUERY.matchesFilters(book, BOOK_QUERY.readFilters(filters)))
      .map(({ title }) => title)
  expect(found({ statuses: ['abandoned'] })).toEqual(['B'])
  // 'C' passes both filters: its rating equals the minimum of 4, and its finish date is today.
  expect(found({ rating: '4', finished: 'month' })).toEqual(['C'])
  // No title, author or note contains 'sci', so the hit comes from the genre, regardless of
  // capitals and outer blanks.
  expect(shelf.filter((book) => BOOK_QUERY.matchesQuery(book, ' SCI '))).toHaveLength(1)
})
