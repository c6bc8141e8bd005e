/*
 * Checks the CSV import and export of books, from the text of a file to the finished records. One
 * test sends a full book out and back, a table of cases covers files typed by hand, and the others
 * cover the order of a long import and the errors for files without usable rows. They all import
 * through `read`, which merges into an empty list, so no earlier book can affect a result.
 */
import { expect, test } from 'vitest'
import { booksFromCsv, booksToCsv } from './csv'
import { BOOK_QUERY, emptyBook, emptyQuote, type Book } from './model'
import { DEFAULT_SETTINGS } from './settings'

/**
 * Merging into an empty list makes every row of the file a new book.
 */
const read = (text: string) => booksFromCsv(text, DEFAULT_SETTINGS).mergeInto([])
const own = { id: expect.any(String) as string }

// The values are picked to clash with the format: a semicolon in the link and in a quote, a line
// break in the notes, and quotes that contain or start with brackets.
test('a book survives export and import with its reading log and its quotes', () => {
  const book = emptyBook({
    title: '雪国, “Snow Country”',
    author: 'Kawabata Yasunari',
    publisher: 'Vintage',
    status: 'reading',
    unit: 'minutes',
    length: 300,
    position: 55,
    genres: ['fiction', 'space-opera'],
    rating: 4,
    link: 'https://example.org/a;b',
    notes: 'Two\nlines',
    dateStarted: '2026-03-01',
    sessions: [
      { id: 's-1', date: '2026-03-01', amount: 30 },
      { id: 's-2', date: '2026-03-02', amount: 25 },
    ],
    quotes: [
      { ...emptyQuote('The train came out\n  of the tunnel.', '12'), sent: true },
      emptyQuote('Snow; nothing else (he said)'),
      emptyQuote('(So it ends)', 'ch. 3'),
    ],
  })
  const [back] = read(booksToCsv([book], DEFAULT_SETTINGS))
  // What the file does not carry is expected to differ: ids and creation times are new, and `sent`
  // is back to false. The line break inside the first quote has become one space.
  expect(back).toEqual({
    ...book,
    id: expect.any(String) as string,
    createdAt: expect.any(String) as string,
    sessions: book.sessions.map((session) => ({ ...session, ...own })),
    quotes: [
      ['The train came out of the tunnel.', '12'],
      ['Snow; nothing else (he said)', ''],
      ['(So it ends)', 'ch. 3'],
    ].map(([text, page]) => expect.objectContaining({ text, page, sent: false }) as unknown),
  })
})

// Each case pairs a file with the fields it must give. A rating of 8 is above 5 and stays null, a
// position of -3 stays 0, and a length of 0 means unknown. In the log only the first entry
// survives, since the others have no readable date or an amount that is not positive.
test.each<[string, Partial<Book>]>([
  [
    'Name,Pages,Page,Stars\nEmma,"1,234",12,4 stars',
    { title: 'Emma', length: 1234, position: 12, rating: 4 },
  ],
  ['Title,Rating,Position,Length\nEmma,8,-3,0', { rating: null, position: 0, length: null }],
  ['Title,Pages,Page\nEmma,1.234,3.5', { length: 1234, position: 0 }],
  ['Title,Status,Unit\nEmma,To-Read,min', { status: 'tbr', unit: 'pages' }],
  ['Title,Status\nEmma,abandoned', { status: 'abandoned' }],
  ['Title,Link\nEmma,example.org/emma', { link: 'https://example.org/emma' }],
  ['Title,Link\nEmma,file:///etc/passwd', { link: null }],
  [
    'Title,Log\nEmma,2025-03-01: 30; yesterday: 20; 2025-03-03: 0; 2025-03-04: -5',
    { sessions: [expect.objectContaining({ date: '2025-03-01', amount: 30 })] as Book['sessions'] },
  ],
])('reads a spreadsheet made by hand: %j', (text, fields) => {
  expect(read(text)).toMatchObject([fields])
})

test('the shelf shows a long file in its own order', () => {
  // All 2000 books get the same creation time, so the default sort has to leave ties in the order
  // of the file.
  const titles = Array.from({ length: 2000 }, (_, index) => `Volume ${index}`)
  const shelf = BOOK_QUERY.sort(read(['Title', ...titles].join('\n')), BOOK_QUERY.defaultSorts, true)
  expect(shelf.map(({ title }) => title)).toEqual(titles)
})

test('says what is wrong with a file without books', () => {
  expect(() => read('Title\n')).toThrow('That file has no rows in it.')
  expect(() => read('Colour\nred')).toThrow('no Title column')
})
