/*
 * Tests the book records against a server whose answers are held back until the test releases
 * them, so that refusals and late answers can be placed exactly. Most of the tests follow the
 * cover pictures, which lie in local storage under the id of their book and must move, return or
 * vanish with it. The last one follows the bookmark through refused and undone logging. Each test
 * starts on a new page whose empty list has already been read.
 */
import { beforeEach, expect, test } from 'vitest'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { retryRefused } from '@/workspace/records/sending/refused'
import { heldServer } from '../../../../test/renderer/heldServer'
import { covers } from './covers'
import { books } from './data'
import { emptyBook, progressOf, withSession, type Book } from './model'

let server: ReturnType<typeof heldServer>
let pageId: string
let page: ReturnType<typeof books.page>
const picture = (id: string) => `data:image/jpeg;base64,${id}`
/**
 * Writes straight to local storage, under the same key that `covers` uses. The picture holds a
 * name, so a test can tell whose cover it is after the id has changed.
 */
const putCover = (id: string, name = id) => localStorage.setItem(`nuvra:book-cover:${id}`, picture(name))
/**
 * Maps the titles in the query cache to their pictures. Titles are used because the ids change
 * when the server answers.
 */
const shown = () =>
  Object.fromEntries(
    (queryClient.getQueryData<Book[]>(['books', pageId]) ?? []).map(({ id, title }) => [
      title,
      covers.read(id),
    ]),
  )
/**
 * Counts all keys in local storage, so a picture left behind under an old id shows up here.
 */
const countStored = () => Object.keys(localStorage).length

/**
 * The picture has to be stored before the creation is sent, because it moves to the new id when
 * the server answers.
 */
async function addWithCover(title: string) {
  const book = emptyBook({ title, cover: true })
  putCover(book.id, title)
  const created = page.create.mutateAsync(book)
  await server.answerAll()
  return created
}

beforeEach(async () => {
  server = heldServer('/api/books/', 'books')
  pageId = randomId('page-')
  page = books.page(pageId)
  const read = queryClient.query(books.listQuery(pageId))
  await server.answerAll()
  await read
})

test('the cover of a new book moves to the id from the server, and `cover` is cleared if there is no picture', async () => {
  await addWithCover('A')
  expect(shown()).toEqual({ A: picture('A') })
  // One key means that the picture was moved and not copied.
  expect(countStored()).toBe(1)

  const bare = page.create.mutateAsync(emptyBook({ cover: true }))
  await server.answerAll()
  expect((await bare).cover).toBe(false)
})

test('reads a status that an older version stored under another name', async () => {
  // The server names its rows itself; the second one is updated as 's2' below.
  server.add('A', 'B')
  server.rows().forEach((row, index) => (row['status'] = ['done', 'to-read'][index]))
  const read = queryClient.query({ ...books.listQuery(pageId), staleTime: 0 })
  await server.answerAll()
  expect((await read).map(progressOf)).toEqual([1, null])
  // Logging has to see the translated status: the book counts as unread, so one page makes it
  // 'reading', and the new name reaches the server.
  page.update.mutate({ id: 's2', patch: (book) => withSession(book, 1) })
  await server.answerAll()
  expect(server.rows()[1]).toMatchObject({ status: 'reading' })
})

test('a new book keeps a cover that it gets before the server has responded', async () => {
  const created = page.create.mutateAsync(emptyBook({ id: 'tmp-1', title: 'A' }))
  // The picture and the `cover` patch both arrive under the temporary id while the creation is
  // still waiting for its answer.
  putCover('tmp-1', 'A')
  page.update.mutate({ id: 'tmp-1', patch: { cover: true } })
  await server.answerAll()
  await created
  expect(shown()).toEqual({ A: picture('A') })
  expect(server.rows()).toMatchObject([{ title: 'A', has_cover: true }])
  expect(countStored()).toBe(1)
})

test('a cover is deleted once the server has deleted its book, and undo restores it', async () => {
  await addWithCover('A')
  const b = await addWithCover('B')
  const before = queryClient.getQueryData<Book[]>(['books', pageId]) ?? []

  page.delete.mutate(b.id)
  // The refused deletion must leave both pictures in place. Only the second attempt, which the
  // server accepts, removes one.
  await (await server.request('DELETE')).refuse()
  expect(shown()).toEqual({ A: picture('A'), B: picture('B') })
  await server.answerAll()
  page.delete.mutate(b.id)
  await server.answerAll()
  expect(countStored()).toBe(1)

  // This server gives all books of a replaced list new ids.
  page.replace.mutate(before)
  await server.answerAll()
  expect(shown()).toEqual({ A: picture('A'), B: picture('B') })
  expect(countStored()).toBe(2)

  const refused = expect(books.reset(pageId)).rejects.toThrow()
  // A reset first reads the list and then replaces it. Refusing the PUT makes the reset fail, and
  // both covers have to survive that.
  await (await server.request('GET')).answer()
  await (await server.request('PUT')).refuse()
  await refused
  await server.answerAll()
  expect(countStored()).toBe(2)
  const reset = books.reset(pageId)
  await server.answerAll()
  await reset
  expect(countStored()).toBe(0)
})

// Undo puts the list back, but the server answers with its own rows, in which A does not return.
// Its picture must not land on B, the one book that remains.
test('undoing the deletion of a book that somebody has moved gives its cover to no other book', async () => {
  const { id } = await addWithCover('A')
  await addWithCover('B')
  const deletion = page.record(() => page.delete.mutate(id))
  await server.answerAll()
  page.revert(deletion)
  await server.answerUntil('PUT')
  await (await server.request('PUT')).answer(server.rows())
  expect(shown()).toEqual({ B: picture('B') })
})

test('a copied page gets the covers, whether this window or the server copies it', async () => {
  const a = await addWithCover('A')
  const copied = books.copy(pageId, 'copy')
  await server.answerAll()
  await copied
  expect(server.rows()).toHaveLength(1)
  expect(covers.read(server.rows()[0]?.id ?? '')).toBe(picture('A'))

  putCover(a.id, 'A')
  // Nobody awaits this promise, so its rejection is caught here. The test waits for the request
  // instead.
  books.provider.list('copy').catch(() => undefined)
  const read = await server.request('GET')
  // A page copied by the server has new ids, and `copied_from` is the only hint at which stored
  // picture belongs to the row.
  Object.assign(server.rows()[0] ?? {}, { id: 'by-server', copied_from: a.id })
  await read.answer()
  expect(covers.read('by-server')).toBe(picture('A'))
  covers.remove('by-server')
})

test('logged reading moves the bookmark by its own amount, even if other reading was logged in the meantime', async () => {
  const created = page.create.mutateAsync(emptyBook({ title: 'A', position: 100, length: 300 }))
  await server.answerAll()
  const { id } = await created
  const log = (amount: number) =>
    page.update.mutate({ id, patch: (book) => withSession(book, amount, '2026-03-01') })
  const read = () => {
    const [book] = page.rows()
    return [book?.position, book?.sessions.map(({ amount }) => amount)]
  }
  // The bookmark goes from 100 to 130 and then to 135. The refusal of the first patch takes back
  // just its own 30, which leaves 105 and the session of 5.
  log(30)
  log(5)
  await (await server.request('PATCH')).refuse()
  await server.answerAll()
  expect(read()).toEqual([105, [5]])
  // The retried 30 is added to the present state, so the bookmark is 135 and the session now comes
  // last.
  retryRefused()
  await server.answerAll()
  expect(read()).toEqual([135, [5, 30]])

  const before = page.rows()
  log(10)
  const after = page.rows()
  log(7)
  await server.answerAll()
  // Undoes just the 10 pages between the two snapshots. The bookmark falls from 152 to 142, and
  // the 7 logged afterwards stay.
  page.revert({ before, after })
  await server.answerAll()
  expect(read()).toEqual([142, [5, 30, 7]])
  expect(server.rows()).toMatchObject([{ position: 142 }])
})
