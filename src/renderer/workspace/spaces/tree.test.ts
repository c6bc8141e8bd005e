/*
 * Checks two pure helpers of the space tree: the search for a free page name and the reordering of
 * items by ids.
 */
import { expect, it } from 'vitest'
import { aPage, aSpace } from '../../../../test/renderer/render'
import { reorder, uniquePageName } from './tree'

it.each([
  ['Tasks', 'Tasks 3'],
  ['tasks', 'tasks 3'],
  ['  Notes ', 'Notes'],
  ['', 'Untitled 2'],
])('turns the page name "%s" into "%s", which the space does not use yet', (base, name) => {
  // Names are compared trimmed and in lower case, so ' tasks 2' blocks "Tasks 2" and the count
  // goes on to 3.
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
