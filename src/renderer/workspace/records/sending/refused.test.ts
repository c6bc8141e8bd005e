import { act, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, test } from 'vitest'
import { emptyTask } from '@/features/tasks/model'
import { randomId } from '@/lib/ids'
import { settle } from '../../../../../test/renderer/heldServer'
import { idOf, openPage, page, read, server, storedTitles } from '../../../../../test/renderer/taskRows'
import { dropRefused, leaveRefused, retryRefused, useRefused } from './refused'
import { enterAccount, pendingLists } from './outbox'

beforeEach(async () => {
  openPage()
  server.add('A', 'B', 'C')
  await read()
})

test('of a change and a deletion that were both refused, both are made in the end', async () => {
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

test('of two names that were refused one after the other, the last one is stored', async () => {
  for (const title of ['A1', 'A2']) {
    page.update.mutate({ id: idOf('A'), patch: { title } })
    await (await server.request('PATCH')).refuse()
    await server.answerAll()
  }
  act(retryRefused)
  await server.answerAll()
  expect(storedTitles()).toEqual(['A2', 'B', 'C'])
})

test('what somebody else has written since a change was refused stays when it is sent again', async () => {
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
  ['somebody has written into its row and deleted it', [412, 404]],
  ['it is too long', [400]],
])(
  'what was typed can be copied but not sent again, also after signing in again, when %s',
  async (_, answers) => {
    const questions = renderHook(() => useRefused()).result
    const asked = () => questions.current.map(({ entry, retry }) => [entry?.summary(), retry])
    page.update.mutate({ id: idOf('A'), patch: { notes: 'Long' } })
    if (answers.includes(404)) server.rows().shift()
    for (const status of answers) {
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

/** Another window, which asks about the same changes, knows what becomes of them. */
function decideElsewhere() {
  const places = Object.keys(localStorage)
  localStorage.clear()
  act(() => places.forEach((key) => dispatchEvent(new StorageEvent('storage', { key }))))
}

test('windows that ask about the same change, left by an earlier one, ask no longer once one of them knows', async () => {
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

test('whoever deletes a row is not asked any more about what was refused of it', async () => {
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
])('what was typed and refused can still be copied, and sent again, after %s', async (_, change) => {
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
  const made = emptyTask()
  const questions = () => renderHook(() => useRefused()).result.current.length
  const shown = () => page.rows().map(({ title }) => title)

  beforeEach(async () => {
    made.id = randomId('tmp-')
    page.create.mutate(made)
    page.update.mutate({ id: made.id, patch: { title: 'Ty' } })
    await (await server.request('POST')).refuse()
    await server.answerAll()
  })
  const type = async (title: string) => {
    page.update.mutate({ id: made.id, patch: { title } })
    await server.answerAll()
  }

  test('stays where somebody is typing into it, and is made as it is by then', async () => {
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

  test('stays with what was written into it here when another window has decided about it', async () => {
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

  test('is a row like any other once an undone deletion has brought it to the server', async () => {
    const before = page.rows()
    page.delete.mutate(made.id)
    await server.answerAll()
    page.revert({ before, after: page.rows() })
    await server.answerAll()
    await type('Typed')
    expect(storedTitles()).toEqual(['A', 'B', 'C', 'Typed'])
    expect(shown()).toEqual(['A', 'B', 'C', 'Typed'])
  })

  test.each([
    ['discarded', dropRefused],
    ['deleted', () => page.delete.mutate(made.id)],
    ['cleared away', () => page.rewrite.mutate({ before: page.rows(), after: [] })],
  ])('is gone for good when it is %s', async (_, leave) => {
    expect(questions()).toBe(1)
    act(leave)
    await server.answerAll()
    expect(shown()).not.toContain('Ty')
    expect(await read()).not.toContain('Ty')
    expect(questions()).toBe(0)
    expect(pendingLists()).toEqual([])
  })
})

test('a new row that was made unheard and deleted elsewhere since is gone, and nobody is asked', async () => {
  page.create.mutate(emptyTask({ title: 'N' }))
  await (await server.request('POST')).refuse(410)
  await server.answerAll()
  expect(await read()).toEqual(['A', 'B', 'C'])
  expect(renderHook(() => useRefused()).result.current).toEqual([])
  expect(pendingLists()).toEqual([])
})

test('what was typed into a new row counts, although the server had made the row without it', async () => {
  const made = emptyTask({ title: 'N' })
  page.create.mutate(made)
  const request = await server.request('POST')
  request.handle()
  await request.refuse(409)
  page.update.mutate({ id: made.id, patch: { title: 'Named' } })
  await settle()
  retryRefused()
  await server.answerAll()
  expect(storedTitles()).toEqual(['A', 'B', 'C', 'Named'])
  expect(page.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C', 'Named'])
})
