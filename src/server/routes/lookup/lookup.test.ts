import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { json, PICTURE, fakeCatalogue, WORK } from '../../../../test/fakeCatalogue.ts'
import type { App } from '../../context.ts'
import { signUp, testServer, type Person } from '../../testing.ts'

const SEARCH = '/api/book-lookup/search/?title=Quiet+Kiln&author='
const DATA_URL = `data:image/png;base64,${PICTURE.toString('base64')}`
const NOT_FOUND = { status: 404, body: { detail: 'Not found.' } }
const FOUND = {
  id: '/works/OL1W',
  title: 'The Quiet Kiln',
  author: 'Ada Moreau, Tomas Ek',
  publisher: 'Harbour Press',
  year: 1984,
  pages: 304,
  subjects: ['Fiction', 'Accessible book'],
  coverId: 9,
  thumb: DATA_URL,
}

const LONG_TIMEOUTS = { search: 60_000, thumbs: 60_000, cover: 60_000 }
let timeouts: typeof LONG_TIMEOUTS
let catalogue: Awaited<ReturnType<typeof fakeCatalogue>>
let app: App
let time = Date.now()
let send: Person['send']

beforeEach(async () => {
  catalogue = await fakeCatalogue()
  const { address } = catalogue
  timeouts = { ...LONG_TIMEOUTS }
  app = await testServer({ clock: () => time, catalogue: { books: address, covers: address, timeouts } })
  send = (await signUp(app)).send
})
afterEach(async () => {
  await app.close()
  catalogue.end()
})

test('finds books with their covers, and caches them for an hour', async () => {
  expect(await send('GET', SEARCH)).toEqual({ status: 200, body: [FOUND] })
  expect(await send('GET', '/api/book-lookup/cover/9/')).toEqual({ status: 200, body: { dataUrl: DATA_URL } })
  const [search = '', ...covers] = catalogue.asked
  expect(Object.fromEntries(new URL(search, catalogue.address).searchParams)).toMatchObject({
    title: 'Quiet Kiln',
  })
  expect(covers).toEqual(['/b/id/9-M.jpg?default=false', '/b/id/9-L.jpg?default=false'])

  await Promise.all([send('GET', SEARCH), send('GET', '/api/book-lookup/cover/9/')])
  expect(catalogue.asked).toHaveLength(3)
  time += 61 * 60_000
  send = (await signUp(app)).send
  await send('GET', SEARCH)
  expect(catalogue.asked).toHaveLength(5)
})

test('does not search without a title or an author', async () => {
  expect(await send('GET', '/api/book-lookup/search/?title=+&author=')).toEqual({ status: 200, body: [] })
  expect(catalogue.asked).toEqual([])
})

setFlagsFromString('--expose_gc')
const collectGarbage = runInNewContext('gc') as () => void
/** Never responds. Garbage collection runs meanwhile, and must not remove the time limit. */
const hang: typeof catalogue.search = (_request, reply) => {
  const timer = setInterval(collectGarbage, 10)
  reply.once('close', () => clearInterval(timer))
}
const refuse: typeof catalogue.search = (_request, reply) => reply.writeHead(503).end('busy')
const flood: typeof catalogue.search = (_request, reply) => {
  reply.setHeader('content-type', 'image/jpeg')
  reply.end(Buffer.alloc(6 * 2 ** 20))
}

test.each([
  ['does not respond', hang],
  ['is down', refuse],
  ['sends too much data', flood],
  ['sends no list of books', json('maintenance')],
])('reports a catalogue that %s, and uses it again when it works', async (_name, fault) => {
  const working = { ...catalogue }
  Object.assign(catalogue, { search: fault, cover: fault })
  if (fault === hang) Object.assign(timeouts, { search: 50, cover: 50 })
  expect(await send('GET', SEARCH)).toMatchObject({ status: 424 })
  expect(await send('GET', '/api/book-lookup/cover/9/')).toEqual(NOT_FOUND)

  Object.assign(timeouts, { ...LONG_TIMEOUTS, thumbs: 50 })
  catalogue.search = working.search
  expect(await send('GET', SEARCH)).toEqual({ status: 200, body: [{ ...FOUND, thumb: '' }] })
  catalogue.cover = working.cover
  expect(await send('GET', '/api/book-lookup/cover/9/')).toMatchObject({ status: 200 })
})

test('accepts books with missing or invalid fields, and books without an edition', async () => {
  catalogue.search = json({
    docs: [
      { title: 5, cover_i: -1, subject: null },
      { ...WORK, editions: undefined },
    ],
  })
  expect((await send('GET', SEARCH)).body).toMatchObject([
    { title: '', author: '', publisher: '', year: null, pages: null, subjects: [], coverId: null, thumb: '' },
    { title: 'Der stille Ofen', publisher: '', year: 1969, coverId: 7, thumb: DATA_URL },
  ])
})

test('closes without waiting for the catalogue', async () => {
  catalogue.search = hang
  const search = send('GET', SEARCH)
  await expect.poll(() => catalogue.asked).toHaveLength(1)
  await app.close()
  expect(await search).toMatchObject({ status: 424 })
})
