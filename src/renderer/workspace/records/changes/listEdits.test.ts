import { act } from '@testing-library/react'
import { beforeEach, describe, expect, test } from 'vitest'
import { emptyTask, type Task } from '@/features/tasks/model'
import { queryClient } from '@/lib/queryClient'
import { settle, type WireRow } from '../../../../../test/renderer/heldServer'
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
} from '../../../../../test/renderer/taskRows'

beforeEach(openPage)

describe('a change to the whole list', () => {
  test('waits for earlier writes, holds back later ones, and still finds rows under their new ids', async () => {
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
    expect(storedTitles()).toEqual(['B', 'A2'])

    // `before` still has the old id of the row.
    page.revert({ before, after: cached() ?? [] })
    expect(cached()?.[0]?.id).toBe(now)
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B'])
  })

  test('keeps two equal rows apart, even if the server mixes them up', async () => {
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
    page.revert({ before: rows, after: rows.slice(0, 1) })
    expect(keys()).toBe(2)
    await (await server.request('GET')).answer()
    await (await server.request('PUT')).answer([one, two])
    expect(keys()).toBe(2)
    await server.answerAll()
    expect(titles()).toEqual(['A', 'A'])
  })

  test('keeps rows that this page does not know yet when it changes the order', async () => {
    await show('A', 'B')
    server.add('from another window')
    page.reorder.mutate([idOf('B'), idOf('A')])
    expect(titles()).toEqual(['B', 'A'])
    await server.answerAll()
    expect(titles()).toEqual(['B', 'A', 'from another window'])
  })
})

describe('reverting an edit', () => {
  /** Makes an edit, and returns it in the form in which the undo history stores it. */
  async function edit(run: () => void) {
    const before = page.rows()
    run()
    const change = { before, after: page.rows() }
    await server.answerAll()
    return change
  }
  const serverRow = (title: string): Partial<WireRow> =>
    server.rows().find((row) => row['title'] === title) ?? {}

  test('changes nothing else, and takes one replace of the current list', async () => {
    await show('A', 'B', 'C')
    const renamed = await edit(() => page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } }))
    const added = await edit(() => page.create.mutate(emptyTask({ title: 'D' })))
    server.add('from another window')
    Object.assign(serverRow('B'), { notes: 'kept' })
    Object.assign(serverRow('D'), { notes: 'also kept' })

    const undone = page.revert(added)
    page.revert(renamed)
    expect(titles()).toEqual(['A', 'B', 'C'])
    await settle()
    expect(server.open()).toEqual(['GET'])
    await server.answerAll()
    expect(storedTitles()).toEqual(['A', 'B', 'C', 'from another window'])
    expect(serverRow('B')).toMatchObject({ notes: 'kept' })

    // The row is restored as the server had it last, although this page has never read that version.
    page.revert(undone)
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B', 'C', 'D', 'from another window'])
    expect(serverRow('D')).toMatchObject({ notes: 'also kept' })
  })

  test('keeps what somebody else has changed since', async () => {
    await show('A')
    const renamed = await edit(() =>
      page.update.mutate({ id: idOf('A'), patch: { title: 'A1', notes: 'x' } }),
    )
    Object.assign(serverRow('A1'), { title: 'Theirs' })
    page.revert(renamed)
    await server.answerAll()
    expect(server.rows()).toMatchObject([{ title: 'Theirs', notes: '' }])
  })

  test('keeps what somebody else has written between two edits that are undone together', async () => {
    await show('A', 'B')
    const rename = (title: string) =>
      edit(() => page.update.mutate({ id: server.rows()[0]?.id ?? '', patch: { title } }))
    const first = await rename('A1')
    Object.assign(serverRow('B'), { notes: 'Theirs' })
    void queryClient.invalidateQueries({ queryKey: ['tasks', pageId] })
    await server.answerAll()
    page.revert(page.squash(first, await rename('A2')))
    await server.answerAll()
    expect(server.rows()).toMatchObject([{ title: 'A' }, { title: 'B', notes: 'Theirs' }])
  })

  test.each([
    ['deletes', 'nobody', ['A', 'C', 'Last']],
    ['keeps', 'somebody', ['A', 'C', 'Next', 'Last']],
  ])('%s the next task of a repeating one when %s has written in it', async (_, writer, expected) => {
    await show('A', 'C')
    const ticked = await edit(() => {
      page.update.mutate({ id: idOf('A'), patch: { status: 'done' } })
      server.add('Next')
      Object.assign(serverRow('A'), { recurrence: { every: 1 }, next_task: server.rows().at(-1)?.id })
      server.add('Last')
    })
    expect(titles()).toEqual(['A', 'C', 'Next', 'Last'])
    if (writer === 'somebody') Object.assign(serverRow('Next'), { notes: 'Theirs' })
    page.revert(ticked)
    await server.answerAll()
    expect(storedTitles()).toEqual(expected)
  })

  test.each([
    ['has no response yet', false],
    ['had no response when its task was deleted', true],
  ])('keeps the next task when a tick that %s is undone and redone', async (_, isDeleted) => {
    await show('A')
    const tick = page.record(() => page.update.mutate({ id: idOf('A'), patch: { status: 'done' } }))
    const removal = page.record(() => isDeleted && page.delete.mutate(idOf('A')))
    const repeats = () => ({ recurrence: { every: 'day' }, next_task: serverRow('Next').id })
    // The server creates the next task when it receives the tick.
    server.add('Next')
    Object.assign(serverRow('A'), repeats())
    if (isDeleted) {
      await server.answerAll()
      page.revert(removal)
      await (await server.request('GET')).answer()
      const request = await server.request('PUT')
      request.handle()
      await request.answer(
        server.rows().map((row) => (row['title'] === 'A' ? { ...row, ...repeats() } : row)),
      )
    }
    page.revert(page.revert(tick))
    await server.answerAll()
    expect(server.rows()).toMatchObject([{ title: 'A', status: 'done' }, { title: 'Next' }])
  })

  test('merges again when another window writes between the read and the replace', async () => {
    await show('A')
    const added = await edit(() => page.create.mutate(emptyTask({ title: 'B' })))
    page.revert(added)
    await (await server.request('GET')).answer()
    server.add('from another window')
    const conflicting = await server.request('PUT')
    expect(conflicting.path).toContain('&over=')
    await conflicting.refuse(412)
    await server.answerAll()
    expect(titles()).toEqual(['A', 'from another window'])
    expect(storedTitles()).toEqual(titles())
  })

  test('does not duplicate a row that was moved to another page and back', async () => {
    await show('A')
    await edit(() => page.create.mutate(emptyTask({ title: 'B' })))
    const row = cached()?.[1] as Task
    // This server has one list for all pages, so the moved copy is on this page at once.
    const moved = await edit(() => page.move.mutate({ row, toPageId: 'other' }))
    expect(moved.after).toHaveLength(1)
    page.revert(moved)
    await server.answerAll()
    expect(titles()).toEqual(['A', 'B'])
  })
})
