import { expect, test } from 'vitest'
import { aPage, aSpace } from '../../../../test/renderer/render'
import { DEFAULT_SETTINGS, load, newWidget } from './settings'
import { resolveStats, resolveWidgets } from './sources'

test('any stored value is read as valid widgets, six at most', () => {
  expect([undefined, null, { widgets: 'x', stats: 3 }].map(load)).toEqual(Array(3).fill(DEFAULT_SETTINGS))
  const stored = ['notes', 'weather', 'tasks', null, 'focus', 'goals', 'tasks', 'habits', 'budget']
  const { widgets, period } = load({
    widgets: stored.map((kind, index) => kind && { kind, id: `w${index}`, span: index ? 'FULL' : 'full' }),
    period: 'year',
  })
  expect(widgets.map(({ id }) => id)).toEqual(['w0', 'w2', 'w4', 'w5', 'w6', 'w7'])
  expect(widgets.slice(0, 2).map(({ span }) => span)).toEqual(['full', 'half'])
  expect(period).toBe('year')
})

test('a widget shows the chosen page, or else the first of its own space, or else the first of all', () => {
  const spaces = [
    aSpace('a', 'Studio', [aPage('1', 'tasks'), aPage('2', 'notes')]),
    aSpace('b', 'Home', [aPage('3', 'tasks')]),
  ]
  const surroundings = { spaces, spaceId: 'b' }
  const sources = (['tasks', 'notes', 'habits'] as const).map((kind) => newWidget(kind))
  const chosen = { ...newWidget('tasks'), pageId: '1', view: 'gone' }
  const mismatched = { ...newWidget('tasks'), pageId: '2' }
  const widgets = resolveWidgets([...sources, chosen, mismatched], surroundings)
  expect(widgets.map(({ page }) => page?.id)).toEqual(['3', '2', undefined, '1', '3'])
  expect(widgets[3]?.view.id).toBe('list')

  const blocks = resolveStats({ tasks: { pageId: '1' }, habits: { on: false } }, surroundings)
  expect(blocks.map(({ id, on, page }) => [id, on, page?.id ?? null])).toEqual([
    ['tasks', true, '1'],
    ['habits', false, null],
    ['budget', true, null],
    ['bookshelf', true, null],
    ['focus', true, null],
  ])
})
