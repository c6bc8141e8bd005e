import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { json, PICTURE, catalogueStandIn, WORK } from '../../../../test/catalogueStandIn.ts'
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

const PATIENT = { search: 60_000, thumbs: 60_000, cover: 60_000 }
let patience: typeof PATIENT
let standIn: Awaited<ReturnType<typeof catalogueStandIn>>
let app: App
let time = Date.now()
let send: Person['send']

beforeEach(async () => {
  standIn = await catalogueStandIn()
  const { address } = standIn
  patience = { ...PATIENT }
  app = await testServer({ clock: () => time, catalogue: { books: address, covers: address, patience } })
  send = (await signUp(app)).send
})
afterEach(async () => {
  await app.close()
  standIn.end()
})

test('finds books with their covers, and caches them for an hour', async () => {
  expect(await send('GET', SEARCH)).toEqual({ status: 200, body: [FOUND] })
  expect(await send('GET', '/api/book-lookup/cover/9/')).toEqual({ status: 200, body: { dataUrl: DATA_URL } })
  const [search = '', ...covers] = standIn.asked
  expect(Object.fromEntries(new URL(search, standIn.address).searchParams)).toMatchObject({
    title: 'Quiet Kiln',
  })
  expect(covers).toEqual(['/b/id/9-M.jpg?default=false', '/b/id/9-L.jpg?default=false'])

  await Promise.all([send('GET', SEARCH), send('GET', '/api/book-lookup/cover/9/')])
  expect(standIn.asked).toHaveLength(3)
  time += 61 * 60_000
  send = (await signUp(app)).send
  await send('GET', SEARCH)
  expect(standIn.asked).toHaveLength(5)
})

test('does not search without a title or an author', async () => {
  expect(await send('GET', '/api/book-lookup/search/?title=+&author=')).toEqual({ status: 200, body: [] })
  expect(standIn.asked).toEqual([])
})

setFlagsFromString('--expose_gc')
const clearMemory = runInNewContext('gc') as () => void
/** Never responds. Garbage collection runs meanwhile, and must not remove the time limit. */
const hang: typeof standIn.search = (_request, reply) => {
  const clearing = setInterval(clearMemory, 10)
  reply.once('close', () => clearInterval(clearing))
}
const refuse: typeof standIn.search = (_request, reply) => reply.writeHead(503).end('busy')
const flood: typeof standIn.search = (_request, reply) => {
  reply.setHeader('content-type', 'image/jpeg')
  reply.end(Buffer.alloc(6 * 2 ** 20))
}

test.each([
  ['does not respond', hang],
  ['is down', refuse],
  ['sends too much data', flood],
  ['sends no list of books', json('maintenance')],
])('reports a catalogue that %s, and uses it again when it works', async (_name, fault) => {
  const sound = { ...standIn }
  Object.assign(standIn, { search: fault, cover: fault })
  if (fault === hang) Object.assign(patience, { search: 50, cover: 50 })
  expect(await send('GET', SEARCH)).toMatchObject({ status: 424 })
  expect(await send('GET', '/api/book-lookup/cover/9/')).toEqual(NOT_FOUND)

  Object.assign(patience, { ...PATIENT, thumbs: 50 })
  standIn.search = sound.search
  expect(await send('GET', SEARCH)).toEqual({ status: 200, body: [{ ...FOUND, thumb: '' }] })
  standIn.cover = sound.cover
  expect(await send('GET', '/api/book-lookup/cover/9/')).toMatchObject({ status: 200 })
})

test('accepts books with missing or invalid fields, and books without an edition', async () => {
  standIn.search = json({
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
  standIn.search = hang
  const search = send('GET', SEARCH)
  await expect.poll(() => standIn.asked).toHaveLength(1)
  await app.close()
  expect(await search).toMatchObject({ status: 424 })
})
