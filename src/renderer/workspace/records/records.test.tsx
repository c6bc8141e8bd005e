import { act, cleanup, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { emptyTask, type Task } from '@/features/tasks/model'
import { tasks, useLogTaskTime } from '@/features/tasks/data'
import { queryClient } from '@/lib/queryClient'
import { randomId } from '@/lib/ids'
import { heldServer, settle, type WireRow } from '../../../../test/renderer/heldServer'
import { spacesKey } from '../spaces/operations'
import { useRowIds, useRows } from './hooks'
import { retryRefused } from './sending/refused'

let server: ReturnType<typeof heldServer>
let pageId: string
let page: ReturnType<typeof tasks.page>

const cached = () => queryClient.getQueryData<Task[]>(['tasks', pageId])
const titles = () => cached()?.map(({ title }) => title)
const idOf = (title: string) => cached()?.find((task) => task.title === title)?.id ?? ''

/** The page's list, read and shown. */
async function show(...rows: string[]) {
  server.add(...rows)
  const drawn = renderHook(() => ({ list: useRows(tasks, pageId), ids: useRowIds(tasks, pageId) }))
  await act(() => server.answerAll())
  expect(titles()).toEqual(rows)
  return drawn
}

beforeEach(() => {
  server = heldServer('/api/tasks/', 'tasks')
  pageId = randomId('page-')
  page = tasks.page(pageId)
  queryClient.setQueryData(spacesKey, [])
})

describe('a new row', () => {
  test('is edited before its create is answered: the edits wait for its id', async () => {
    const { result } = await show('A')
    const task = emptyTask({ title: 'B' })
    const created = vi.fn()
    page.create.mutate(task, { onSuccess: created })
    page.update.mutate({ id: task.id, patch: { title: 'B2' } })
    page.update.mutate({ id: task.id, patch: { notes: 'x' } })
    expect(titles()).toEqual(['A', 'B2'])
    await settle()
    expect(server.open()).toEqual(['POST'])

    await (await server.request('POST')).answer()
    expect(titles()).toEqual(['A', 'B2'])
    expect(created).toHaveBeenCalledWith(expect.objectContaining({ id: 's2' }))
    expect(result.current.ids.current(task.id)).toBe('s2')
    // What is open and typed in the row's place stays.
    expect(result.current.ids.key('s2')).toBe(task.id)

    expect(server.open()).toEqual(['PATCH s2/'])
    await server.answerAll()
    expect(server.rows().at(-1)).toMatchObject({ id: 's2', title: 'B2', notes: 'x' })
    expect(cached()?.at(-1)).toMatchObject({ id: 's2', title: 'B2', notes: 'x' })
  })

  test('that is refused takes its edits with it, and nothing else', async () => {
    await show('A')
    const failed = vi.fn()
    const lost = emptyTask({ title: 'lost' })
    page.create.mutate(lost, { onError: failed })
    page.update.mutate({ id: lost.id, patch: { title: 'lost too' } }, { onError: failed })
    const deleted = page.delete.mutateAsync(lost.id)
    page.create.mutate(emptyTask({ title: 'kept' }))
    await (await server.request('POST')).refuse()
    expect(titles()).toEqual(['A', 'kept'])
    expect(failed).toHaveBeenCalledTimes(2)
    await expect(deleted).resolves.toBeNull()
    await server.answerAll()
    expect(server.rows().map(({ title }) => title)).toEqual(['A', 'kept'])
    expect(titles()).toEqual(['A', 'kept'])
  })

  test('costs one request, and rows are made in the order in which they were added', async () => {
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

describe('reads and writes that overtake each other', () => {
  test('the first read is asked for again when a row was made meanwhile', async () => {
    server.add('A')
    renderHook(() => useRows(tasks, pageId))
    const read = await server.request('GET')
    read.handle()
    page.create.mutate(emptyTask({ title: 'B' }))
    await (await server.request('POST')).answer()
    await read.answer()
    expect(cached()).toBeUndefined()
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B'])
  })

  test('an old answer never covers a newer edit, and the page is read once when all is quiet', async () => {
    await show('A', 'B', 'C')
    const [a, b, untouched] = [idOf('A'), idOf('B'), cached()?.[2]]
    void queryClient.invalidateQueries({ queryKey: ['tasks', pageId] })
    const read = await server.request('GET')
    read.handle()
    page.update.mutate({ id: a, patch: { title: 'A1' } })
    page.update.mutate({ id: a, patch: { title: 'A2' } })
    page.update.mutate({ id: b, patch: { title: 'B1' } })
    await read.answer()
    expect(titles()).toEqual(['A2', 'B1', 'C'])

    // Writes to one row go out in order, those to others do not wait.
    expect(server.open()).toEqual([`PATCH ${a}/`, `PATCH ${b}/`])
    await (await server.request('PATCH')).answer()
    expect(titles()).toEqual(['A2', 'B1', 'C'])
    await (await server.request('PATCH')).answer()
    expect(server.open()).toEqual([`PATCH ${a}/`])
    await (await server.request('PATCH')).answer()
    expect(server.open()).toEqual(['GET'])
    await server.answerAll()
    expect(titles()).toEqual(['A2', 'B1', 'C'])
    // So that only what changed is drawn again.
    expect(cached()?.[2]).toBe(untouched)
  })

  test('a list that went out of date is read anew, although a change was made to it meanwhile', async () => {
    await show('A')
    cleanup()
    void queryClient.invalidateQueries({ queryKey: ['tasks', pageId] })
    server.add('from another window')
    page.create.mutate(emptyTask({ title: 'B' }))
    await server.answerAll()
    renderHook(() => useRows(tasks, pageId))
    await server.answerAll()
    expect(titles()).toEqual(['A', 'from another window', 'B'])
  })

  test('a refused edit takes back only itself', async () => {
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
    expect(cached()?.[0]?.notes).toBe('kept')
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B1', 'D'])
  })
})

describe('a whole list', () => {
  test('waits for the writes before it, later ones wait for it, and rows are followed to new ids', async () => {
    const { result } = await show('A', 'B')
    const before = cached() ?? []
    const a = idOf('A')
    page.update.mutate({ id: a, patch: { title: 'A1' } })
    page.replace.mutate([...before].reverse())
    page.update.mutate({ id: a, patch: { title: 'A2' } })
    expect(titles()).toEqual(['B', 'A2'])
    await settle()
    expect(server.open()).toEqual([`PATCH ${a}/`])
    await (await server.request('PATCH')).answer()
    await server.answerUntil('PUT')
    expect(server.open()).toEqual(['PUT bulk/'])
    await act(async () => (await server.request('PUT')).answer())

    const now = result.current.ids.current(a)
    expect(now).not.toBe(a)
    expect(result.current.ids.key(now)).toBe(a)
    expect(titles()).toEqual(['B', 'A2'])
    expect(server.open()).toEqual([`PATCH ${now}/`])
    await server.answerAll()
    expect(server.rows().map(({ title }) => title)).toEqual(['B', 'A2'])

    // An older list still names the row by the id that it had.
    page.takeBack({ before, after: cached() ?? [] })
    expect(cached()?.[0]?.id).toBe(now)
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B'])
  })

  test('may hold rows that read the same: whichever the server takes for the other, they stay two', async () => {
    const { result } = await show('A', 'A')
    const keys = () => new Set(cached()?.map(({ id }) => result.current.ids.key(id))).size
    const [one, two] = server.rows() as [WireRow, WireRow]
    const rows = cached() ?? []
    page.reorder.mutate([two.id, one.id])
    await (await server.request('GET')).answer()
    await (await server.request('PUT')).answer([one, two])
    expect(keys()).toBe(2)
    page.update.mutate({ id: cached()?.[1]?.id ?? '', patch: { title: 'B' } })
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B'])

    page.replace.mutate(rows.slice(0, 1))
    await server.answerUntil('PUT')
    await (await server.request('PUT')).answer([two])
    page.takeBack({ before: rows, after: rows.slice(0, 1) })
    expect(keys()).toBe(2)
    await (await server.request('GET')).answer()
    await (await server.request('PUT')).answer([one, two])
    expect(keys()).toBe(2)
    await server.answerAll()
    expect(titles()).toEqual(['A', 'A'])
  })

  test('in a new order keeps the rows that the page did not know', async () => {
    await show('A', 'B')
    server.add('from another window')
    page.reorder.mutate([idOf('B'), idOf('A')])
    expect(titles()).toEqual(['B', 'A'])
    await server.answerAll()
    expect(titles()).toEqual(['B', 'A', 'from another window'])
  })
})

describe('a change of some time ago', () => {
  /** Makes an edit and answers it, as the undo history keeps it. */
  async function edit(run: () => void) {
    const before = page.rows()
    run()
    const change = { before, after: page.rows() }
    await server.answerAll()
    return change
  }
  const elsewhere = (title: string): Partial<WireRow> =>
    server.rows().find((row) => row['title'] === title) ?? {}

  test('is taken back alone, in one replace of the list as it is by now', async () => {
    await show('A', 'B', 'C')
    const renamed = await edit(() => page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } }))
    const added = await edit(() => page.create.mutate(emptyTask({ title: 'D' })))
    server.add('from another window')
    Object.assign(elsewhere('B'), { notes: 'kept' })
    Object.assign(elsewhere('D'), { notes: 'also kept' })

    const undone = page.takeBack(added)
    page.takeBack(renamed)
    expect(titles()).toEqual(['A', 'B', 'C'])
    await settle()
    expect(server.open()).toEqual(['GET'])
    await server.answerAll()
    expect(server.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C', 'from another window'])
    expect(elsewhere('B')).toMatchObject({ notes: 'kept' })

    // It comes back as it stood last, though this page never saw that.
    page.takeBack(undone)
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B', 'C', 'D', 'from another window'])
    expect(elsewhere('D')).toMatchObject({ notes: 'also kept' })
  })

  test('leaves alone what somebody else has changed since', async () => {
    await show('A')
    const renamed = await edit(() =>
      page.update.mutate({ id: idOf('A'), patch: { title: 'A1', notes: 'x' } }),
    )
    Object.assign(elsewhere('A1'), { title: 'Theirs' })
    page.takeBack(renamed)
    await server.answerAll()
    expect(server.rows()).toMatchObject([{ title: 'Theirs', notes: '' }])
  })

  test('leaves alone what somebody else has written between two edits that are one step', async () => {
    await show('A', 'B')
    const rename = (title: string) =>
      edit(() => page.update.mutate({ id: server.rows()[0]?.id ?? '', patch: { title } }))
    const first = await rename('A1')
    Object.assign(elsewhere('B'), { notes: 'Theirs' })
    void queryClient.invalidateQueries({ queryKey: ['tasks', pageId] })
    await server.answerAll()
    page.takeBack(page.join(first, await rename('A2')))
    await server.answerAll()
    expect(server.rows()).toMatchObject([{ title: 'A' }, { title: 'B', notes: 'Theirs' }])
  })

  test.each([
    ['goes', 'nobody', ['A', 'C']],
    ['stays', 'somebody', ['A', 'C', 'Next']],
  ])('the next task of a repeat %s with the tick when %s has written in it', async (_, writer, left) => {
    await show('A', 'C')
    const ticked = await edit(() => {
      page.update.mutate({ id: idOf('A'), patch: { status: 'done' } })
      server.add('Next')
      Object.assign(elsewhere('A'), { recurrence: { every: 1 }, next_task: server.rows().at(-1)?.id })
    })
    expect(titles()).toEqual(['A', 'C', 'Next'])
    if (writer === 'somebody') Object.assign(elsewhere('Next'), { notes: 'Theirs' })
    page.takeBack(ticked)
    await server.answerAll()
    expect(server.rows().map(({ title }) => title)).toEqual(left)
  })

  test.each([
    ['has no answer yet', false],
    ['had none when the task was deleted', true],
  ])('a tick that %s is undone and redone with the next task of its repeat', async (_, isDeleted) => {
    await show('A')
    const tick = page.record(() => page.update.mutate({ id: idOf('A'), patch: { status: 'done' } }))
    const removal = page.record(() => isDeleted && page.delete.mutate(idOf('A')))
    const repeats = () => ({ recurrence: { every: 'day' }, next_task: elsewhere('Next').id })
    // The server makes the next one as it gets the tick.
    server.add('Next')
    Object.assign(elsewhere('A'), repeats())
    if (isDeleted) {
      await server.answerAll()
      page.takeBack(removal)
      await (await server.request('GET')).answer()
      const request = await server.request('PUT')
      request.handle()
      await request.answer(
        server.rows().map((row) => (row['title'] === 'A' ? { ...row, ...repeats() } : row)),
      )
    }
    page.takeBack(page.takeBack(tick))
    await server.answerAll()
    expect(server.rows()).toMatchObject([{ title: 'A', status: 'done' }, { title: 'Next' }])
  })

  test('is made anew when another window writes between its read and its replace', async () => {
    await show('A')
    const added = await edit(() => page.create.mutate(emptyTask({ title: 'B' })))
    page.takeBack(added)
    await (await server.request('GET')).answer()
    server.add('from another window')
    const overtaken = await server.request('PUT')
    expect(overtaken.path).toContain('&over=')
    await overtaken.refuse(412)
    await server.answerAll()
    expect(titles()).toEqual(['A', 'from another window'])
    expect(server.rows().map(({ title }) => title)).toEqual(titles())
  })

  test('does not double a row that was moved to another page and back', async () => {
    await show('A')
    await edit(() => page.create.mutate(emptyTask({ title: 'B' })))
    const row = cached()?.[1] as Task
    // All pages share this server's one list, so that the copy is back here at once.
    const moved = await edit(() => page.move.mutate({ row, toPageId: 'other' }))
    expect(moved.after).toHaveLength(1)
    page.takeBack(moved)
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B'])
  })
})

test('a list in a row that another window is busy with as well keeps the entries of both', async () => {
  await show('A')
  const row = server.rows()[0] as WireRow
  const theirs: string[] = []
  page.update.mutate({ id: row.id, patch: ({ tags }) => ({ tags: [...tags, 'mine'] }) })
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

test('a row moves: it leaves at once, is made there as it is by then, and deleted here', async () => {
  await show('A', 'B')
  queryClient.setQueryData(spacesKey, [])
  const task = cached()?.[0] as Task
  page.move.mutate({ row: task, toPageId: 'other', fields: { tags: ['there'] } })
  expect(titles()).toEqual(['B'])
  await server.answerUntil('POST')
  const create = await server.request('POST')
  expect(create.body).toMatchObject({ title: 'A', page: 'other', tags: ['there'] })
  expect(create.path).toMatch(`&from=${task.id}`)
  await create.answer()
  // Another computer has written into it since.
  Object.assign(server.rows()[0] ?? {}, { notes: 'Theirs' })
  await (await server.request('GET')).answer()
  const update = await server.request('PATCH')
  expect([update.path.split('?')[0], update.body]).toEqual(['/api/tasks/s3/', { notes: 'Theirs' }])
  await update.answer()
  await (await server.request('DELETE')).refuse()
  // Both pages tell what became of it.
  expect(titles()).toEqual(['A', 'B'])
  await server.answerAll()
  expect(titles()).toEqual(['A', 'B', 'A'])

  // Once more: it is there already, and here somebody else has deleted it meanwhile.
  const moved = page.move.mutateAsync({ row: task, toPageId: 'other' })
  await server.answerUntil('DELETE')
  await (await server.request('DELETE')).refuse(404)
  await server.answerAll()
  expect((await moved)?.id).toBe('s3')
})

test.each([
  ['written since', false],
  ['refused at first', true],
])('what was %s of a row that could not leave goes along when it leaves after all', async (_, isRefused) => {
  server = heldServer('/api/tasks/', 'tasks', true)
  await show()
  page.create.mutate(emptyTask({ title: 'A' }))
  await server.answerAll()
  const write = () => page.update.mutate({ id: idOf('A'), patch: { notes: 'Words' } })
  if (isRefused) write()
  page.move.mutate({ row: cached()?.[0] as Task, toPageId: 'other' })
  if (isRefused) await (await server.request('PATCH')).refuse()
  await server.answerUntil('DELETE')
  await (await server.request('DELETE')).refuse()
  if (!isRefused) write()
  await server.answerAll()
  retryRefused()
  await server.answerAll()
  expect(server.rows()).toMatchObject([{ page: 'other', notes: 'Words' }])
})

test('a row that another window has taken away unnoticed is made nowhere when it moves', async () => {
  await show('A', 'B')
  server.rows().shift()
  page.move.mutate({ row: cached()?.[0] as Task, toPageId: 'other' })
  await server.answerAll()
  expect(server.rows().map(({ title }) => title)).toEqual(['B'])
})

test('rows that change places do not wait for each other, whatever else waits on their pages', async () => {
  server = heldServer('/api/tasks/', 'tasks', true)
  const pages = [pageId, randomId('page-')]
  for (const [at, id] of pages.entries()) {
    server.add(`From ${at}`)
    Object.assign(server.rows()[at] ?? {}, { page: id })
    void queryClient.query(tasks.listQuery(id))
  }
  await server.answerAll()
  for (const [at, id] of pages.entries()) {
    const { rows, update, move, reorder } = tasks.page(id)
    const row = rows()[0] as Task
    update.mutate({ id: row.id, patch: { notes: 'first' } })
    move.mutate({ row, toPageId: pages[1 - at] ?? '' })
    reorder.mutate([])
  }
  await server.answerAll()
  expect(server.rows().map(({ title, page }) => [title, page])).toEqual([
    ['From 0', pages[1]],
    ['From 1', pages[0]],
  ])
})

describe('a move that is undone', () => {
  const there = randomId('page-')
  const titlesOn = (page: string) =>
    server.rows().flatMap((row) => (row['page'] === page ? [row['title']] : []))

  /** The middle one of three rows has moved. */
  async function moved() {
    server = heldServer('/api/tasks/', 'tasks', true)
    await show()
    for (const title of ['A', 'B', 'C']) page.create.mutate(emptyTask({ title }))
    await server.answerAll()
    const row = cached()?.[1] as Task
    return page.record(() => page.move.mutate({ row, toPageId: there, fields: { tags: ['there'] } }))
  }

  test('brings the row to its place, as it stands on the other page by now, and leaves nothing there', async () => {
    const move = await moved()
    await server.answerAll()
    expect([titles(), titlesOn(there)]).toEqual([['A', 'C'], ['B']])
    Object.assign(server.rows().at(-1) ?? {}, { notes: 'Changed there' })

    const undone = page.takeBack(move)
    expect(titles()).toEqual(['A', 'B', 'C'])
    await server.answerAll()
    expect([titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'B', 'C'], []])
    expect(cached()?.[1]).toMatchObject({ notes: 'Changed there', tags: [] })

    page.takeBack(undone)
    expect(titles()).toEqual(['A', 'C'])
    await server.answerAll()
    expect(server.rows().at(-1)).toMatchObject({ page: there, notes: 'Changed there', tags: ['there'] })
  })

  test('and redone, before any answer has come, ends where the last key has left it', async () => {
    let step = await moved()
    for (const shown of ['A B C', 'A C', 'A B C']) {
      step = page.takeBack(step)
      expect(titles()?.join(' ')).toBe(shown)
    }
    await server.answerAll()
    expect([titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'B', 'C'], []])
  })

  test('after it was refused leaves the row where it is', async () => {
    const move = await moved()
    await server.answerUntil('POST')
    await (await server.request('POST')).refuse()
    await server.answerAll()
    page.takeBack(move)
    await server.answerAll()
    expect([titles(), titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'B', 'C'], ['A', 'B', 'C'], []])
  })

  test('makes nothing anew that somebody has deleted there', async () => {
    const move = await moved()
    await server.answerAll()
    server.rows().pop()
    page.takeBack(move)
    await server.answerAll()
    expect([titles(), titlesOn(pageId), titlesOn(there)]).toEqual([['A', 'C'], ['A', 'C'], []])
  })
})

describe('a change without an answer', () => {
  const sentAgain = (...open: string[]) => vi.waitFor(() => expect(server.open()).toEqual(open))

  test('stays on screen and is sent again by itself, worked out anew, before the next one to its row', async () => {
    await show('A', 'B')
    const id = idOf('A')
    page.update.mutate({ id, patch: ({ tags }) => ({ tags: [...tags, 'one'] }) })
    page.update.mutate({ id, patch: ({ tags }) => ({ tags: [...tags, 'two'] }) })
    await (await server.request('PATCH')).refuse(500)
    expect(cached()?.[0]?.tags).toEqual(['one', 'two'])
    await sentAgain(`PATCH ${id}/`)
    // The first one is refused after all: the second stands for itself.
    await (await server.request('PATCH')).refuse()
    const second = await server.request('PATCH')
    expect(second.body).toEqual({ tags: ['two'] })
    await server.answerAll()
    expect(cached()?.[0]?.tags).toEqual(['two'])
  })

  test('makes one row, although the server had made it and knows no keys', async () => {
    await show('A')
    page.create.mutate(emptyTask({ title: 'B' }))
    const request = await server.request('POST')
    expect(request.path).toMatch(/\?key=\w{8}$/)
    request.handle()
    await request.refuse(500)
    await sentAgain('GET')
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B'])
    expect(server.rows()).toHaveLength(2)
  })
})

test.each([
  ['nothing below half a minute', 0.4, null],
  ['whole minutes', 2.6, { minutes: 3 }],
  ['nothing backwards', -5, null],
])('time is logged as %s', async (_, minutes, body) => {
  await show('A')
  const logged = useLogTaskTime().mutateAsync({ pageId, taskId: 's1', minutes })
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

test('without a page nothing is asked, whatever the caller says', async () => {
  renderHook(() => useRows(tasks, '', { enabled: true }))
  await settle()
  expect(server.open()).toEqual([])
})

test.each(['', '.', '..'])('“%s” is no row to write to', async (id) => {
  await expect(tasks.apiProvider.delete(pageId, id)).rejects.toThrow('no row id')
  expect(server.open()).toEqual([])
})
