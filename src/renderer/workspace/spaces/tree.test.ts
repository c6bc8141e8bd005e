import { expect, it } from 'vitest'
import { aPage, aSpace } from '../../../../test/renderer/render'
import { PAGE_TYPES } from '../pageTypes'
import { localWorkspace } from './local'
import { reorder, uniquePageName } from './tree'

it.each([
  ['Tasks', 'Tasks 3'],
  ['tasks', 'tasks 3'],
  ['  Notes ', 'Notes'],
  ['', 'Untitled 2'],
])('names a new page after "%s": "%s"', (base, name) => {
  const names = ['Tasks', ' tasks 2', 'UNTITLED']
  const space = aSpace(
    's',
    'Home',
    names.map((taken, index) => aPage(String(index), 'tasks', { name: taken })),
  )
  expect(uniquePageName([space], 's', base)).toBe(name)
})

it('puts the named items first and keeps the others behind them', () => {
  const items = ['a', 'b', 'c', 'd'].map((id) => ({ id }))
  expect(reorder(items, ['c', 'gone', 'a', 'c']).map(({ id }) => id)).toEqual(['c', 'a', 'b', 'd'])
})

it('keeps a tree on this machine from the first change on', async () => {
  const [personal] = await localWorkspace.listSpaces()
  expect([personal?.name, personal?.pages.length]).toEqual(['Personal', PAGE_TYPES.length])
  expect(localStorage).toHaveLength(0)

  const space = await localWorkspace.createSpace({ name: '' })
  await localWorkspace.patchPageSettings('tasks', {
    tasks: { wide: true },
    'example-data': { answered: true },
  })
  await localWorkspace.patchPageSettings('tasks', { tasks: null })
  const copies = await Promise.all(
    [true, false].map((setup) =>
      localWorkspace.copyPage('tasks', { spaceId: space.id, setup, entries: true }),
    ),
  )
  expect(copies.map((copy) => [copy?.settings, copy?.copied])).toEqual([
    [{ 'example-data': { answered: true } }, { entries: false, settings: true }],
    [{}, { entries: false, settings: false }],
  ])

  await localWorkspace.updatePage('notes', { name: 'Ideas', spaceId: 'gone' })
  await localWorkspace.updatePage('habits', { spaceId: space.id })
  const [home, added] = await localWorkspace.listSpaces()
  expect(home?.pages.slice(0, 4).map(({ name }) => name)).toEqual(['Tasks', 'Goals', 'Calendar', 'Ideas'])
  expect([added?.name, added?.pages.map(({ name }) => name)]).toEqual([
    'New space',
    ['Tasks', 'Tasks', 'Habits'],
  ])
})
