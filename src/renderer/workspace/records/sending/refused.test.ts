import { act, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, test } from 'vitest'
import { duplicateOf, emptyTask } from '@/features/tasks/model'
import { randomId } from '@/lib/randomId'
import { settle } from '../../../../../test/renderer/heldServer'
import { idOf, openPage, page, read, server, storedTitles } from '../../../../../test/renderer/taskRows'
import { discardRefused, leaveRefused, retryRefused, useRefused } from './refused'
import { enterAccount, pendingLists } from './outbox'

beforeEach(async () => {
  openPage()
  server.add('A', 'B', 'C')
  await read()
})

test('an edit and a deletion of a row that both failed are both applied on retry', async () => {
  const questions = renderHook(() => useRefused()).result
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  await (await server.request('PATCH')).refuse()
  await server.answerAll()
  page.delete.mutate(idOf('A'))
  await (await server.request('DELETE')).refuse()
  await server.answerAll()
  expect(questions.current).toHaveLength(2)
  act(retryRefused)
  await server.answerAll()
  expect(page.rows().map(({ title }) => title)).toEqual(['B', 'C'])
  expect(storedTitles()).toEqual(['B', 'C'])
})

test('retrying two failed titles of a row stores the last one', async () => {
  for (const title of ['A1', 'A2']) {
    page.update.mutate({ id: idOf('A'), patch: { title } })
    await (await server.request('PATCH')).refuse()
    await server.answerAll()
  }
  act(retryRefused)
  await server.answerAll()
  expect(storedTitles()).toEqual(['A2', 'B', 'C'])
})

test('retrying a cleared day and a new one stores the new one', async () => {
  page.update.mutate({ id: idOf('A'), patch: { dueDate: '2026-03-01' } })
  await server.answerAll()
  for (const dueDate of [null, '2026-03-05']) {
    page.update.mutate({ id: idOf('A'), patch: { dueDate } })
    await (await server.request('PATCH')).refuse()
    await server.answerAll()
  }
  act(retryRefused)
  await server.answerAll()
  expect(server.rows()[0]).toMatchObject({ due_date: '2026-03-05' })
})

test('retrying a failed value of a map does not bring it back once it was cleared', async () => {
  const save = async (size?: string) => {
    page.update.mutate({ id: idOf('A'), patch: { properties: size ? { size } : {} } })
    await settle()
  }
  await save('S')
  await server.answerAll()
  await save('M')
  await (await server.request('PATCH')).refuse()
  await server.answerAll()
  await save()
  await server.answerAll()
  act(retryRefused)
  await server.answerAll()
  expect(server.rows()[0]).toMatchObject({ properties: {} })
})

test('retrying an undo that has failed deletes the copy of a row', async () => {
  const [row = emptyTask()] = page.rows()
  const copy = page.record(() => page.create.mutate(duplicateOf(row)))
  await server.answerAll()
  page.revert(copy)
  await (await server.request('GET')).answer()
  await (await server.request('PUT')).refuse()
  await server.answerAll()
  expect(storedTitles()).toContain('A (copy)')
  act(retryRefused)
  await server.answerAll()
  expect(storedTitles()).toEqual(['A', 'B', 'C'])
})

test('retrying a failed change keeps what somebody else has written since', async () => {
  page.update.mutate({ id: idOf('A'), patch: { title: 'A1' } })
  page.delete.mutate(idOf('B'))
  await (await server.request('PATCH')).refuse()
  await (await server.request('DELETE')).refuse()
  await server.answerAll()
  Object.assign(server.rows()[0] ?? {}, { title: 'Theirs' })
  Object.assign(server.rows()[1] ?? {}, { notes: 'Theirs' })
  act(retryRefused)
  await server.answerAll()
  expect(storedTitles()).toEqual(['Theirs', 'B', 'C'])
})

test.each([
  ['somebody has deleted its row', [404]],
  ['somebody has edited and deleted its row', [412, 404]],
  ['it is too long', [400]],
])(
  'typed text can be copied but not sent again, also after the next sign-in, when %s',
  async (_, statuses) => {
    const questions = renderHook(() => useRefused()).result
    const asked = () => questions.current.map(({ entry, retry }) => [entry?.summary(), retry])
    page.update.mutate({ id: idOf('A'), patch: { notes: 'Long' } })
    if (statuses.includes(404)) server.rows().shift()
    for (const status of statuses) {
      await server.answerUntil('PATCH')
      await (await server.request('PATCH')).refuse(status)
    }
    await server.answerAll()
    expect(asked()).toEqual([[{ name: '“A”', text: 'Long' }, undefined]])

    act(leaveRefused)
    enterAccount()
    await read()
    expect(asked()).toEqual([[{ name: '“A”', text: 'Long' }, undefined]])
  },
)

/** Acts as another window in which the user has decided about all changes. */
function decideElsewhere() {
  const places = Object.keys(localStorage)
  localStorage.clear()
  act(() => places.forEach((key) => dispatchEvent(new StorageEvent('storage', { key }))))
}

test('a window stops asking about a stored change once the user has decided about it in another window', async () => {
  page.update.mutate({ id: idOf('A'), patch: { notes: 'Mine' } })
  await (await server.request('PATCH')).refuse()
  await server.answerAll()
  act(leaveRefused)
  enterAccount()
  await read()
  const questions = renderHook(() => useRefused()).result
  expect(questions.current).toHaveLength(1)
  decideElsewhere()
  expect(questions.current).toEqual([])
})

test('deleting a row discards its failed changes', async () => {
  const questions = renderHook(() => useRefused()).result
  for (const title of ['A', 'B']) {
    page.update.mutate({ id: idOf(title), patch: { notes: 'Long' } })
    await (await server.request('PATCH')).refuse()
    await server.answerAll()
  }
  page.delete.mutate(idOf('A'))
  await server.answerAll()
  expect(questions.current.map(({ entry }) => entry?.summary().name)).toEqual(['“B”'])
  page.rewrite.mutate({ before: page.rows(), after: [] })
  await server.answerAll()
  expect(questions.current).toEqual([])
})

test.each([
  ['a new order', () => page.reorder.mutate(['C', 'B', 'A'].map(idOf))],
  [
    'an undo',
    () => page.revert(page.record(() => page.update.mutate({ id: idOf('B'), patch: { title: 'B1' } }))),
  ],
])('text that was refused can still be copied and sent again after %s', async (_, change) => {
  const questions = renderHook(() => useRefused()).result
  page.update.mutate({ id: idOf('A'), patch: { notes: 'Long' } })
  await (await server.request('PATCH')).refuse()
  await server.answerAll()
  change()
  await server.answerAll()
  expect(questions.current.map(({ entry }) => entry?.summary())).toEqual([{ name: '“A”', text: 'Long' }])
  act(retryRefused)
  await server.answerAll()
  expect(server.rows().find(({ title }) => title === 'A')).toMatchObject({ notes: 'Long' })
})

describe('a new row that the server refuses', () => {
  const newRow = emptyTask()
  const questions = () => renderHook(() => useRefused()).result.current.length
  const shown = () => page.rows().map(({ title }) => title)

  beforeEach(async () => {
    newRow.id = randomId('tmp-')
    page.create.mutate(newRow)
    page.update.mutate({ id: newRow.id, patch: { title: 'Ty' } })
    await (await server.request('POST')).refuse()
    await server.answerAll()
  })
  const type = async (title: string) => {
    page.update.mutate({ id: newRow.id, patch: { title } })
    await server.answerAll()
  }

  test('stays on screen while the user types in it, and is created with the latest text', async () => {
    expect(shown()).toEqual(['A', 'B', 'C', 'Ty'])
    await type('Typed')
    expect(await read()).toEqual(['A', 'B', 'C', 'Typed'])
    page.reorder.mutate(page.rows().map(({ id }) => id))
    await server.answerAll()
    expect(shown()).toEqual(['A', 'B', 'C', 'Typed'])
    expect(questions()).toBe(1)

    await server.restart()
    act(retryRefused)
    await server.answerAll()
    expect(storedTitles()).toEqual(['A', 'B', 'C', 'Typed'])
    expect(shown()).toEqual(['A', 'B', 'C', 'Typed'])
    expect(pendingLists()).toEqual([])
  })

  test('stays on screen with its latest text when the user has decided about it in another window', async () => {
    act(leaveRefused)
    enterAccount()
    await read()
    await type('Typed')
    decideElsewhere()
    await server.answerAll()
    expect(shown()).toEqual(['A', 'B', 'C', 'Typed'])
    act(retryRefused)
    await server.answerAll()
    expect(storedTitles()).toEqual(['A', 'B', 'C', 'Typed'])
  })

  test('becomes an ordinary row when its deletion is undone', async () => {
    const before = page.rows()
    page.delete.mutate(newRow.id)
    await server.answerAll()
    page.revert({ before, after: page.rows() })
    await server.answerAll()
    await type('Typed')
    expect(storedTitles()).toEqual(['A', 'B', 'C', 'Typed'])
    expect(shown()).toEqual(['A', 'B', 'C', 'Typed'])
  })

  test.each([
    ['discarded', discardRefused],
    ['deleted', () => page.delete.mutate(newRow.id)],
    ['cleared with its page', () => page.rewrite.mutate({ before: page.rows(), after: [] })],
  ])('does not come back after it was %s', async (_, remove) => {
    expect(questions()).toBe(1)
    act(remove)
    await server.answerAll()
    expect(shown()).not.toContain('Ty')
    expect(await read()).not.toContain('Ty')
    expect(questions()).toBe(0)
    expect(pendingLists()).toEqual([])
  })
})

test('a new row whose response was lost and that was deleted elsewhere disappears without a question', async () => {
  page.create.mutate(emptyTask({ title: 'N' }))
  await (await server.request('POST')).refuse(410)
  await server.answerAll()
  expect(await read()).toEqual(['A', 'B', 'C'])
  expect(renderHook(() => useRefused()).result.current).toEqual([])
  expect(pendingLists()).toEqual([])
})

test('text typed into a new row is stored, although the server had already created the row without it', async () => {
  const newRow = emptyTask({ title: 'N' })
  page.create.mutate(newRow)
  const request = await server.request('POST')
  request.handle()
  await request.refuse(409)
  page.update.mutate({ id: newRow.id, patch: { title: 'Named' } })
  await settle()
  retryRefused()
  await server.answerAll()
  expect(storedTitles()).toEqual(['A', 'B', 'C', 'Named'])
  expect(page.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C', 'Named'])
})
