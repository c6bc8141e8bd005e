/*
 * Runs the optimistic writes and reads of one page of task rows against a server whose requests
 * stay open until a test settles them. A test changes rows through `page`, checks what the cache
 * shows at once, then picks an open request and answers or refuses it, so the order in which
 * replies arrive is under its control. `handle` lets the server process a request while its reply
 * is still held back, which is how replies become outdated here. The cache, the page and the
 * server are shared by the tests, so `openPage` runs before each one.
 */
import { cleanup, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { logTime, tasks } from '@/features/tasks/data'
import { emptyTask } from '@/features/tasks/model'
import { queryClient } from '@/lib/queryClient'
import { fingerprint } from '../../../shared/fingerprint.ts'
import { settle, type WireRow } from '../../../../test/renderer/heldServer'
import {
  cached,
  idOf,
  openPage,
  page,
  pageId,
  server,
  show,
  storedTitles,
  titles,
} from '../../../../test/renderer/taskRows'
import { useRows } from './hooks'

beforeEach(openPage)

describe('a new row', () => {
  test('can be edited before it is stored: the edits wait for its id', async () => {
    const { result } = await show('A')
    const task = emptyTask({ title: 'B' })
    const created = vi.fn()
    page.create.mutate(task, { onSuccess: created })
    page.update.mutate({ id: task.id, patch: { title: 'B2' } })
    page.update.mutate({ id: task.id, patch: { notes: 'x' } })
    expect(titles()).toEqual(['A', 'B2'])
    await settle()
    // Both edits were made under the temporary id, which the server does not know, so no PATCH may
    // be open yet.
    expect(server.open()).toEqual(['POST'])

    await (await server.request('POST')).answer()
    expect(titles()).toEqual(['A', 'B2'])
    expect(created).toHaveBeenCalledWith(expect.objectContaining({ id: 's2' }))
    expect(result.current.ids.current(task.id)).toBe('s2')
    // The key stays the same, so that an open editor keeps its text.
    expect(result.current.ids.key('s2')).toBe(task.id)

    // Both edits now go to `s2` although they were made under the temporary id. The final check
    // needs title and notes together, so neither edit may get lost while waiting.
    expect(server.open()).toEqual(['PATCH s2/'])
    await server.answerAll()
    expect(server.rows().at(-1)).toMatchObject({ id: 's2', title: 'B2', notes: 'x' })
    expect(cached()?.at(-1)).toMatchObject({ id: 's2', title: 'B2', notes: 'x' })
  })

  test('is removed together with its edits when the server refuses it', async () => {
    await show('A')
    const failed = vi.fn()
    const lost = emptyTask({ title: 'lost' })
    page.create.mutate(lost, { onError: failed })
    page.update.mutate({ id: lost.id, patch: { title: 'lost too' } }, { onError: failed })
    // Deleting a row that never came to exist is no failure: the promise resolves with null, and
    // `failed` counts only the create and the update.
    const deleted = page.delete.mutateAsync(lost.id)
    // This row does not depend on the refused one, so it has to survive the refusal and still be
    // sent.
    page.create.mutate(emptyTask({ title: 'kept' }))
    await (await server.request('POST')).refuse()
    expect(titles()).toEqual(['A', 'kept'])
    expect(failed).toHaveBeenCalledTimes(2)
    await expect(deleted).resolves.toBeNull()
    await server.answerAll()
    expect(storedTitles()).toEqual(['A', 'kept'])
    expect(titles()).toEqual(['A', 'kept'])
  })

  test('takes one request, and several are created in the order in which they were added', async () => {
    await show()
    page.create.mutate(emptyTask({ title: 'A' }))
    page.create.mutate(emptyTask({ title: 'B' }))
    await settle()
    expect(server.open()).toHaveLength(1)
    await (await server.request('POST')).answer()
    await (await server.request('POST')).answer()
    expect(server.open()).toEqual([])
    expect(cached()?.map(({ id }) => id)).toEqual(['s1', 's2'])
  })
})

describe('overlapping reads and writes', () => {
  test('the first read is repeated when a row was created meanwhile', async () => {
    server.add('A')
    renderHook(() => useRows(tasks, pageId))
    const read = await server.request('GET')
    // The reply is fixed here with A alone, before B is stored. It arrives after B has been
    // created, so showing it would lose B.
    read.handle()
    page.create.mutate(emptyTask({ title: 'B' }))
    await (await server.request('POST')).answer()
    await read.answer()
    // The outdated reply is dropped, not shown for a moment; the list appears only with the second
    // read.
    expect(cached()).toBeUndefined()
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B'])
  })

  test('an old response never overwrites a newer edit, and the list is read once when no write is pending', async () => {
    await show('A', 'B', 'C')
    // The ids are looked up by title, so this comes before the edits that change the titles.
    const [a, b, untouched] = [idOf('A'), idOf('B'), cached()?.[2]]
    void queryClient.invalidateQueries({ queryKey: ['tasks', pageId] })
    const read = await server.request('GET')
    read.handle()
    page.update.mutate({ id: a, patch: { title: 'A1' } })
    page.update.mutate({ id: a, patch: { title: 'A2' } })
    page.update.mutate({ id: b, patch: { title: 'B1' } })
    await read.answer()
    expect(titles()).toEqual(['A2', 'B1', 'C'])

    // Writes to the same row are sent one after the other. Writes to other rows do not wait for them.
    expect(server.open()).toEqual([`PATCH ${a}/`, `PATCH ${b}/`])
    // Of the two open writes, the one to the first row confirms only A1. Its reply must not bring
    // that title back while A2 is still waiting.
    await (await server.request('PATCH')).answer()
    expect(titles()).toEqual(['A2', 'B1', 'C'])
    await (await server.request('PATCH')).answer()
    expect(server.open()).toEqual([`PATCH ${a}/`])
    await (await server.request('PATCH')).answer()
    expect(server.open()).toEqual(['GET'])
    await server.answerAll()
    expect(titles()).toEqual(['A2', 'B1', 'C'])
    // The same object, so that only changed rows render again.
    expect(cached()?.[2]).toBe(untouched)
  })

  test('an outdated list is read again, although it was changed here meanwhile', async () => {
    await show('A')
    // Without a mounted component, invalidating only marks the list as outdated and starts no
    // read. Creating B then writes to the cached list, which must not make it count as fresh.
    cleanup()
    void queryClient.invalidateQueries({ queryKey: ['tasks', pageId] })
    server.add('from another window')
    page.create.mutate(emptyTask({ title: 'B' }))
    await server.answerAll()
    renderHook(() => useRows(tasks, pageId))
    await server.answerAll()
    expect(titles()).toEqual(['A', 'from another window', 'B'])
  })

  test('only the refused edit is rolled back', async () => {
    await show('A', 'B', 'C')
    const a = idOf('A')
    page.update.mutate({ id: a, patch: { title: 'refused', notes: 'refused' } })
    page.update.mutate({ id: a, patch: { notes: 'kept' } })
    page.update.mutate({ id: idOf('B'), patch: { title: 'B1' } })
    page.delete.mutate(idOf('C'))
    page.create.mutate(emptyTask({ title: 'D' }))
    expect(titles()).toEqual(['refused', 'B1', 'D'])
    await (await server.request('PATCH')).refuse()
    expect(titles()).toEqual(['A', 'B1', 'D'])
    // The refused edit had set the notes too, but a later edit has written them since. So the
    // title goes back to A while the notes keep the later value.
    expect(cached()?.[0]?.notes).toBe('kept')
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B1', 'D'])
  })
})

test('a list inside a row keeps the entries of two windows that change it at the same time', async () => {
  await show('A')
  const row = server.rows()[0] as WireRow
  const theirs: string[] = []
  // The patch is a function, so it can be computed again from the tags that the other window has
  // stored.
  page.update.mutate({ id: row.id, patch: ({ tags }) => ({ tags: [...tags, 'mine'] }) })
  // Each of the five rounds stores one more foreign tag before refusing with 412, so the client
  // has to read the row and try again. The sixth attempt goes through and gives a, b, c, d, e,
  // mine.
  for (const tag of ['a', 'b', 'c', 'd', 'e']) {
    const request = await server.request('PATCH')
    expect(request.path).toContain('over=')
    theirs.push(tag)
    row.tags = [...theirs]
    await request.refuse(412)
    await (await server.request('GET')).answer()
  }
  await server.answerAll()
  expect(server.rows()[0]?.tags).toEqual([...theirs, 'mine'])
})

test('a text keeps the words of two windows that write in it at the same time', async () => {
  await show('A')
  const row = server.rows()[0] as WireRow
  page.update.mutate({ id: row.id, patch: { notes: 'mine' } })
  const request = await server.request('PATCH')
  // The row changes after the request was sent, so the fingerprint in `over` describes a state
  // that is gone.
  row.notes = 'theirs, '
  // The server refuses a patch if one of the texts that the request names in `words` has changed.
  const { searchParams: params } = new URL(request.path, location.origin)
  const isCurrent = params.get('over') === fingerprint(row, request.body, params.get('words')?.split(','))
  await (isCurrent || !params.has('over') ? request.answer() : request.refuse(412))
  await server.answerAll()
  expect(server.rows()[0]?.notes).toBe('theirs, mine')
})

describe('a change without a response', () => {
  const sentAgain = (...open: string[]) => vi.waitFor(() => expect(server.open()).toEqual(open))

  test('stays on screen, and is computed and sent again before the next change to its row', async () => {
    await show('A', 'B')
    const id = idOf('A')
    page.update.mutate({ id, patch: ({ tags }) => ({ tags: [...tags, 'one'] }) })
    page.update.mutate({ id, patch: ({ tags }) => ({ tags: [...tags, 'two'] }) })
    // A 500 leaves open whether the change was stored, so it stays on screen and is repeated. The
    // plain refusal further down is final and takes the change back.
    await (await server.request('PATCH')).refuse(500)
    expect(cached()?.[0]?.tags).toEqual(['one', 'two'])
    await sentAgain(`PATCH ${id}/`)
    // The first change is refused in the end, so the second one is computed without it.
    await (await server.request('PATCH')).refuse()
    const second = await server.request('PATCH')
    expect(second.body).toEqual({ tags: ['two'] })
    await server.answerAll()
    expect(cached()?.[0]?.tags).toEqual(['two'])
  })

  test('creates one row, although the server had created it and ignores idempotency keys', async () => {
    await show('A')
    page.create.mutate(emptyTask({ title: 'B' }))
    const request = await server.request('POST')
    expect(request.path).toMatch(/\?key=\w{8}$/)
    // The row now exists on the server, but the client sees only the 500. It reads the list before
    // it sends anything again, and so finds the row instead of creating a second one.
    request.handle()
    await request.refuse(500)
    await sentAgain('GET')
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B'])
    expect(server.rows()).toHaveLength(2)
  })

  test('does not show a created row here that somebody has moved to another page since', async () => {
    await show('A')
    page.create.mutate(emptyTask({ title: 'B' }))
    await (await server.request('POST')).refuse(500)
    await sentAgain('GET')
    await server.answerUntil('POST')
    // The reply reports success, but for a row that this page's list does not hold, so it must not
    // be added here.
    await (await server.request('POST')).refuse(201, { id: 'there', title: 'B' })
    await server.answerAll()
    expect(titles()).toEqual(['A'])
  })
})

// Minutes are rounded before sending: 0.4 becomes 0 and sends nothing, 2.6 becomes 3. The promise
// resolves with null in every case, even after the 404, which is not repeated.
test.each([
  ['nothing below half a minute', 0.4, null],
  ['whole minutes', 2.6, { minutes: 3 }],
  ['no negative time', -5, null],
])('logging time sends %s', async (_, minutes, body) => {
  await show('A')
  const logged = logTime.mutateAsync({ pageId, taskId: 's1', minutes })
  await settle()
  expect(server.open()).toEqual(body ? ['POST s1/log-time/'] : [])
  if (body) {
    const request = await server.request('POST')
    expect(request.path).toMatch(/\?key=/)
    expect(request.body).toEqual(body)
    await request.refuse(404)
  }
  await expect(logged).resolves.toBeNull()
  expect(server.open()).toEqual([])
})

test('nothing is requested without a page', async () => {
  renderHook(() => useRows(tasks, ''))
  await settle()
  expect(server.open()).toEqual([])
})

// The id is a segment of the request path. An empty one would leave the address of the list, and
// URL parsing resolves dots away, so the delete has to fail before a request is made.
test.each(['', '.', '..'])('refuses to write to a row with the id “%s”', async (id) => {
  await expect(tasks.provider.delete(pageId, id)).rejects.toThrow('no row id')
  expect(server.open()).toEqual([])
})
