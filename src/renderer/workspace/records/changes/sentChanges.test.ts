/*
 * Sends changes to a real server and checks which requests they cause, how large these are and
 * which rows result. `open` fills a page with 100 tasks, loads them and returns helpers that the
 * later tests build on. `requests()` returns what the window has sent since the previous call, so
 * the tests call it once to discard their preparation and again to examine the change itself.
 * Reverting a recorded change returns a new one, so nested `revert` calls alternate between undo
 * and redo.
 */
import { describe, expect, test, vi } from 'vitest'
import { recordsOf } from '@/app/features'
import { tasks } from '@/features/tasks/data'
import { emptyTask, type Task } from '@/features/tasks/model'
import { queryClient } from '@/lib/queryClient'
import { PAGE_TYPES } from '@/workspace/pageTypes'
import { spacesKey } from '@/workspace/spaces/operations'
import { fetchTree } from '@/workspace/spaces/SpacesProvider'
import { realServer } from '../../../../../test/renderer/realServer'
import type { AnyRecords, Records } from '../records'
import type { RecordRow } from '../types'

/** Changes to whole lists, sent to the real server. */

const read = <Row extends RecordRow>(records: Records<Row>, pageId: string) =>
  queryClient.query({ ...records.listQuery(pageId), staleTime: 0 })

test.each(PAGE_TYPES.filter(({ id }) => recordsOf(id)))(
  'undo and redo on $label pages do not read the list first',
  async ({ id }) => {
    const server = await realServer()
    const records = (await recordsOf(id)?.()) as AnyRecords
    const pageId = await server.addPage(id)
    const page = records.page(pageId)
    await read(records, pageId)
    // The sample rows are read back below, because the final comparison needs them as the server
    // returns them.
    await page.replace.mutateAsync(await records.sample())
    const rows = await read(records, pageId)
    server.requests()

    // The server compares all fields of the rows that are deleted.
    const cleared = page.record(() => page.replace.mutate([]))
    const undone = page.revert(cleared)
    // The inner call clears the list again, and the outer one brings the rows back.
    page.revert(page.revert(undone))
    await page.whenStored('')
    // Clear, undo, redo and undo are four changes. The length of the array is compared too, so a
    // single GET between them would fail the test.
    expect(server.requests()).toMatchObject(Array(4).fill({ method: 'PUT', status: 200 }))
    expect(await read(records, pageId)).toEqual(rows)
  },
)

describe('on a page of tasks', () => {
  const titles = Array.from({ length: 100 }, (_, index) => `Task ${index}`)

  async function open(options?: Parameters<typeof realServer>[0]) {
    const server = await realServer(options)
    const pageId = await server.addPage('tasks')
    await server.send('PUT', `/api/tasks/bulk/?page=${pageId}`, { tasks: titles.map((title) => ({ title })) })
    const page = tasks.page(pageId)
    await read(tasks, pageId)
    // Returns an empty id when no row has this title. Titles are looked up in the rows on screen,
    // so after `rename` the task is found as "Mine".
    const idOf = (title: string) => page.rows().find((row) => row.title === title)?.id ?? ''
    // Asks the server directly, past the rows that the page has cached. The tests also use `send`
    // to write as somebody else: such requests are not among those that `requests()` returns.
    const list = async () =>
      (await server.send<{ title: string; notes: string }[]>('GET', `/api/tasks/?page=${pageId}`)).body
    /** Renames "Task 7" to "Mine". Returns the edit, once it is stored. */
    async function rename() {
      // `record` returns the recorded change, so the promise of the mutation has to leave the
      // callback through this variable.
      let stored: Promise<unknown> | undefined
      const edit = page.record(() => {
        stored = page.update.mutateAsync({ id: idOf('Task 7'), patch: { title: 'Mine' } })
      })
      await stored
      // Discards the PATCH of the edit, so that `finish` reports only what follows.
      server.requests()
      return edit
    }
    /** Waits until all changes are stored. Returns the methods of their requests, and how much these have moved. */
    async function finish() {
      await page.whenStored('')
      const requests = server.requests()
      return {
        methods: requests.map(({ method }) => method),
        size: requests.reduce((sum, { size }) => sum + size, 0),
      }
    }
    return { ...server, pageId, page, idOf, list, rename, finish }
  }

  // Three changes, each of which reads the list before it writes it. Without a limit, the check of
  // the size passes for whole lists.
  const wholeLists = { methods: ['GET', 'PUT', 'GET', 'PUT', 'GET', 'PUT'], limit: Infinity }
  test.each([
    [
      'sends only what changes',
      { headers: ['accepts-changes'], methods: ['PUT', 'PUT', 'PUT'], limit: 4000 },
    ],
    ['sends short lists whole', { headers: ['accepts-changes', 'content-length'], ...wholeLists }],
    ['sends whole lists to a server that needs them', { headers: [], ...wholeLists }],
  ])('undo, redo and a new order: the window %s', async (_, { headers, methods, limit }) => {
    const { page, list, rename, finish } = await open({ headers })
    // Undo, then redo: "Task 7" is called "Mine" again, after two of the three expected writes.
    page.revert(page.revert(await rename()))
    const [first = '', ...others] = page.rows().map(({ id }) => id)
    // The third write moves the first task to the end.
    page.reorder.mutate([...others, first])
    const sent = await finish()
    expect(sent.methods).toEqual(methods)
    expect(sent.size).toBeLessThan(limit)
    // `with` copies the array, so the titles that the other tests share stay as they are.
    const expected = titles.with(7, 'Mine')
    expect((await list()).map(({ title }) => title)).toEqual([...expected.slice(1), 'Task 0'])
  })

  test('undo keeps what others have written in other rows, without reading it', async () => {
    const { page, send, idOf, list, rename, finish } = await open()
    const edit = await rename()
    // The page is not told about this note. Its cached row 8 is out of date when the undo is sent.
    await send('PATCH', `/api/tasks/${idOf('Task 8')}/`, { notes: 'Theirs' })
    page.revert(edit)
    expect((await finish()).methods).toEqual(['PUT'])
    expect((await list()).slice(7, 9)).toMatchObject([{ title: 'Task 7' }, { notes: 'Theirs' }])
  })

  test('undo reverts an edit that the server has stored, although its response was lost', async () => {
    const { page, idOf, list } = await open()
    // Kept before the stub replaces it, or the stub would call itself.
    const { fetch } = globalThis
    // Lets the PATCH reach the server and only then fails as a broken connection would, so the row
    // is stored while the window sees an error.
    vi.stubGlobal('fetch', async (url: string, options: RequestInit) => {
      const response = await fetch(url, options)
      if (options.method === 'PATCH') throw new TypeError('Failed to fetch')
      return response
    })
    // The undo is made at once, before the edit has had any response.
    page.revert(page.record(() => page.update.mutate({ id: idOf('Task 7'), patch: { title: 'Mine' } })))
    // Without this wait, the titles would also be right at the end if the edit had never arrived.
    await vi.waitUntil(async () => (await list())[7]?.title === 'Mine')
    // A window that closes does not repeat its requests.
    dispatchEvent(new Event('pagehide'))
    await page.whenStored('')
    dispatchEvent(new Event('pageshow'))
    expect((await list()).map(({ title }) => title)).toEqual(titles)
  })

  test.each([
    ['the same row', 'PATCH', { notes: 'Theirs' }],
    ['a new row', 'POST', { title: 'Theirs' }],
  ] as const)('undo is merged when others have written %s', async (_, method, body) => {
    const { page, pageId, send, idOf, list, rename, finish } = await open()
    const edit = await rename()
    if (method === 'POST') await send(method, '/api/tasks/', { ...body, page: pageId })
    else await send(method, `/api/tasks/${idOf('Mine')}/`, body)
    page.revert(edit)
    // The first PUT does not suffice here, so the list is read and the merged result sent. A
    // change to another existing row, as in the test above, needs just one PUT.
    expect((await finish()).methods).toEqual(['PUT', 'GET', 'PUT'])
    const rows = await list()
    expect(rows[7]).toMatchObject({ title: 'Task 7' })
    expect(rows).toContainEqual(expect.objectContaining(body))
    // The page must show a row that others have added, too: 101 rows after the POST, 100 after the
    // PATCH.
    expect(page.rows()).toHaveLength(rows.length)
  })

  test('a long list is read again without the rows that have not changed', async () => {
    const { page, pageId, send, idOf, requests, list } = await open({
      headers: ['accepts-changes', 'content-length', 'etag'],
    })
    // With 100 tasks, the notes alone come to 200,000 characters, far above the limit of 10,000
    // below.
    const notes = 'x'.repeat(2000)
    await send('PUT', `/api/tasks/bulk/?page=${pageId}`, { tasks: titles.map((title) => ({ title, notes })) })
    await read(tasks, pageId)
    // One row is changed, one deleted and one added without the page knowing, so the next read has
    // to combine all three with the rows it already has.
    await send('PATCH', `/api/tasks/${idOf('Task 8')}/`, { title: 'Theirs' })
    await send('DELETE', `/api/tasks/${idOf('Task 0')}/`)
    await send('POST', '/api/tasks/', { title: 'New', page: pageId })
    requests()
    const rows = await read(tasks, pageId)
    expect(requests().reduce((sum, { size }) => sum + size, 0)).toBeLessThan(10_000)
    expect(rows.map(({ title }) => title)).toEqual((await list()).map(({ title }) => title))
    // The next undo still sends only what it changes.
    page.revert(page.record(() => page.update.mutate({ id: idOf('Theirs'), patch: { title: 'Mine' } })))
    await page.whenStored('')
    const sent = requests()
    // The PATCH is the edit and the PUT its undo. A GET would mean that the list was read first.
    expect(sent.map(({ method }) => method)).toEqual(['PATCH', 'PUT'])
    expect(sent.reduce((sum, { size }) => sum + size, 0)).toBeLessThan(10_000)
  })

  test('undo sends only what changes once an import has made a short list long', async () => {
    const { page, idOf, requests, rename, finish } = await open({
      headers: ['accepts-changes', 'content-length'],
    })
    // With the same headers, the short list above is sent whole. This one row makes the list long
    // enough for changes alone to be sent.
    const notes = 'x'.repeat(100_000)
    page.rewrite.mutate({ before: [], after: [emptyTask({ title: 'Imported', notes })] })
    await page.whenStored('')
    // `idOf` returns an empty string for a missing row, so this proves that the import is on the
    // page before the undo is measured.
    expect(idOf('Imported')).not.toBe('')
    requests()
    page.revert(await rename())
    const { methods, size } = await finish()
    expect(methods).toEqual(['PUT'])
    expect(size).toBeLessThan(4000)
  })

  test('a task moves to another page and back without reading either list', async () => {
    const { page, list, ...server } = await open()
    const other = await server.addPage('tasks')
    await fetchTree(queryClient)
    server.requests()
    let stored: Promise<unknown> | undefined
    const moved = page.record(() => {
      const [row] = page.rows()
      if (row) stored = page.move.mutateAsync({ row, toPageId: other })
      return row?.id
    })
    await stored
    page.revert(moved)
    // A move changes both lists, so both pages have to finish.
    await tasks.page(other).whenStored('')
    await page.whenStored('')
    const reads = server
      .requests()
      .filter(({ method, path }) => method === 'GET' && path.startsWith('/api/tasks/'))
    expect(reads).toEqual([])
    expect((await list()).map(({ title }) => title)).toEqual(titles)
  })

  test.each([
    ['is stored', true],
    ['is still being sent', false],
  ])('redo restores the next task when the undo of several ticks %s', async (_, isStored) => {
    const { page, pageId, send, idOf } = await open()
    const repeats = { recurrence: { every: 'day' }, due_date: '2026-03-10' }
    await send('PATCH', `/api/tasks/${idOf('Task 7')}/`, repeats)
    await read(tasks, pageId)
    // The statuses of the repeating task and its successors, in the order of the list.
    const own = (rows: readonly Task[]) =>
      rows.filter(({ title }) => title === 'Task 7').map(({ status }) => status)
    /** Ticks the last one of these tasks, so that the server creates the next one. */
    async function tick() {
      // The successor has the same title, so the last match is the one still to do.
      const id = page.rows().findLast(({ title }) => title === 'Task 7')?.id ?? ''
      const ticked = page.record(() => page.update.mutate({ id, patch: { status: 'done' } }))
      // Brings in the task that the server has created, which the next tick needs.
      await read(tasks, pageId)
      return ticked
    }
    const [first, second] = [await tick(), await tick()]
    expect(own(page.rows())).toEqual(['done', 'done', 'todo'])
    // The later tick is undone first. Both undos together leave one task to do.
    page.revert(second)
    const undone = page.revert(first)
    // This read waits for the undos. Without it, the redo below is made while they are still on
    // their way.
    if (isStored) expect(own(await read(tasks, pageId))).toEqual(['todo'])
    page.revert(undone)
    expect(own(await read(tasks, pageId))).toEqual(['done', 'todo'])
  })

  describe('between two pages', () => {
    async function openBoth() {
      const { page: here, pageId, ...server } = await open()
      const otherId = await server.addPage('tasks')
      await fetchTree(queryClient)
      const there = tasks.page(otherId)
      const moveFirst = (from: typeof here, toPageId: string) =>
        from.record(() => {
          const [row] = from.rows()
          return row && from.move.mutate({ row, toPageId })
        })
      /** Returns how many tasks each page has. A list is only read once all changes to it are stored. */
      const counts = async () => [
        (await read(tasks, pageId)).length,
        (await read(tasks, otherId)).length,
        (await read(tasks, pageId)).length,
      ]
      return { ...server, here, there, pageId, otherId, moveFirst, counts }
    }

    test('a task that has moved there and back goes the same ways when both pages undo and redo', async () => {
      const { here, there, pageId, otherId, moveFirst, counts } = await openBoth()
      await counts()
      let away = moveFirst(here, otherId)
      await counts()
      let back = moveFirst(there, pageId)
      const seen = [await counts()]
      // Each step stores the change that `revert` returns, so the same call undoes first and
      // redoes later. The task goes there, here, there and here again.
      for (const step of [
        () => (back = there.revert(back)),
        () => (away = here.revert(away)),
        () => (away = here.revert(away)),
        () => (back = there.revert(back)),
      ]) {
        step()
        seen.push(await counts())
      }
      // The counts of the first page, the second, and the first once more, as `counts` reads them.
      const [isHere, isThere] = [
        [100, 0, 100],
        [99, 1, 99],
      ]
      expect(seen).toEqual([isHere, isThere, isHere, isThere, isHere])
    })

    test('links to a task that moves are updated without a read of the whole page that has them', async () => {
      const { here, otherId, moveFirst, counts, send, requests, ...server } = await openBoth()
      const [notesPage, id] = [await server.addPage('notes'), here.rows()[0]?.id]
      // Two of these notes surround the linking one, so reading the whole page would exceed the
      // limit of 2000 below.
      const other = { title: 'x'.repeat(5000) }
      const target = { kind: 'task', pageId: 'here', rowId: id, label: 'Task 0' }
      const linking = {
        title: 'Linking',
        sheets: [{ id: 'sh', blocks: [{ id: 'b', type: 'text', target }] }],
      }
      await send('PUT', `/api/notes/bulk/?page=${notesPage}`, { notes: [other, linking, other] })
      // Drops the cached tree, so that it is fetched again with the new page of notes in it.
      queryClient.removeQueries({ queryKey: spacesKey })
      await fetchTree(queryClient)
      requests()
      moveFirst(here, otherId)
      await counts()
      const reads = requests().filter(({ method, path }) => method === 'GET' && path.includes(notesPage))
      expect(reads.reduce((sum, { size }) => sum + size, 0)).toBeLessThan(2000)
      // A moved task becomes a new row with another id, and the link has to follow it.
      const moved = (await read(tasks, otherId))[0]?.id
      const { body } = await send<object[]>('GET', `/api/notes/?page=${notesPage}`)
      expect(JSON.stringify(body[1])).toContain(`"rowId":"${moved}"`)
    })

    test('a task disappears at once when its move is redone while earlier steps are still being sent', async () => {
      const { here, otherId, moveFirst, counts } = await openBoth()
      const id = here.rows()[0]?.id ?? ''
      // Move, undo, redo and undo: on screen the task is back here, while the requests are still
      // being sent.
      const undone = here.revert(here.revert(here.revert(moveFirst(here, otherId))))
      // Polls until the task has got a new id from the server, so that the redo meets a row whose
      // id has changed since the test began.
      while (here.ids.current(id) === id) await new Promise((resolve) => setTimeout(resolve))
      const redone = here.revert(undone)
      // Checked without waiting for any request, since the row has to vanish immediately.
      expect(here.rows()).toHaveLength(99)
      here.revert(redone)
      expect(await counts()).toEqual([100, 0, 100])
    })
  })
})
