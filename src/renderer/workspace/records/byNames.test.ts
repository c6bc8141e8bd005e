import { expect, test } from 'vitest'
import { emptyTask, type Task } from '@/features/tasks/model'
import { propertyId, vocabularyId } from '@/lib/slug'
import { byNames } from './byNames'

const PAGES = {
  here: {
    tags: [
      { id: 'work', label: 'Customers' },
      { id: 'home', label: 'Home' },
      { id: 'deep', label: 'Work' },
      { id: 'shop', label: 'Corner shop' },
      { id: 'c', label: 'C++' },
      { id: 'c-2', label: 'C' },
    ],
    properties: [
      { id: 'cost', label: 'Cost' },
      { id: 'size', label: 'Size' },
      { id: 'for', label: 'For' },
      { id: 'unit-price', label: 'Unit price' },
      { id: 'net-weight', label: 'Net weight' },
      { id: 'prop-x1', label: '€' },
    ],
    columnLabels: { 'prop:cost': 'Price' },
  },
  there: {
    tags: [
      { id: 'work', label: 'Recipes' },
      { id: 'house', label: 'home' },
    ],
    properties: [
      { id: 'cost', label: 'Cost' },
      { id: 'fee', label: 'Fee' },
      { id: 'net-weight', label: 'Net weight' },
    ],
    columnLabels: { 'prop:fee': 'Price', 'prop:old': 'Size', 'prop:net-weight': 'Load' },
  },
}
const remap = byNames<Task, 'tags'>((pageId) => PAGES[pageId as keyof typeof PAGES], 'tags', 'tags')
const moved = (fields: Partial<Task>) => remap(emptyTask(fields), 'here', 'there')

test('maps tags by their names, and a tag that the other page lacks to the id that it would get there', () => {
  const { tags } = PAGES.there
  const ids = ['Customers', 'Work', 'gone'].map((name) => vocabularyId(name, tags, 'tag'))
  expect(moved({ tags: ['home', 'work', 'deep', 'gone'] }).tags).toEqual(['house', ...ids])
  expect(ids).not.toContain('work')
})

test('maps custom properties to the columns of the same names, and keeps the values of those without one', () => {
  const properties = { gone: 1, cost: 7, size: 'big', for: ['home', 'work'] }
  const { properties: columns, columnLabels } = PAGES.there
  expect(propertyId('Size', columns, columnLabels)).toBe('old')
  expect(moved({ properties }).properties).toEqual({
    gone: 1,
    fee: 7,
    old: 'big',
    for: ['house', 'customers'],
  })
})

test('a row that returns from a page without its tags and columns gets its old ids back', () => {
  const own = {
    tags: ['shop', 'c'],
    properties: { 'unit-price': 3, 'net-weight': 5, 'prop-x1': 7, for: ['shop'] },
  }
  expect(remap(emptyTask(moved(own)), 'there', 'here')).toEqual(own)
})

const columns = (...labels: string[]) => {
  const properties: { id: string; label: string }[] = []
  for (const label of labels) properties.push({ id: propertyId(label, properties), label })
  return { tags: [], properties }
}

const sign = columns('€')
const renamedSign = { ...sign, columnLabels: { [`prop:${sign.properties[0]?.id}`]: '$' } }

test.each([
  ['a name without letters that a copied page has changed', sign, renamedSign],
  ['two columns with the same name', columns('ISBN', 'ISBN'), columns()],
  ['a name that ends with a number', columns('Phone', 'Phone 2'), columns('Phone')],
  ['a numbered name, while the other page has it without the number', columns('Phone 3'), columns('Phone')],
  ['a name that matches the id of another column', columns('Phone', 'Phone'), columns('Phone 2')],
  [
    'a column whose id belonged to a renamed column that was deleted there',
    columns('Price', 'Phone'),
    { ...columns(), columnLabels: { 'prop:phone': 'Price' } },
  ],
])('every value returns to its own column: %s', (_, here, there) => {
  const pages = { here, there }
  const remap = byNames<Task, 'tags'>((pageId) => pages[pageId as keyof typeof pages], 'tags', 'tags')
  const own = { properties: Object.fromEntries(here.properties.map(({ id }, at) => [id, at])) }
  const away = remap(emptyTask(own), 'here', 'there')
  expect(remap(emptyTask(away), 'there', 'here').properties).toEqual(own.properties)
})

test('a value does not go into a renamed column that still has its id, but into one that is added under its name', () => {
  const isbn = columns('ISBN')
  const renamed = { ...isbn, columnLabels: { 'prop:isbn': 'Price' } }
  const pages = { here: isbn, between: columns(), there: renamed }
  const remap = byNames<Task, 'tags'>((pageId) => pages[pageId as keyof typeof pages], 'tags', 'tags')
  const go = (properties: Task['properties'], from: string, to: string) =>
    remap(emptyTask({ properties }), from, to).properties ?? {}
  const there = go(go({ isbn: 1 }, 'here', 'between'), 'between', 'there')
  expect(there['isbn']).toBeUndefined()
  expect(there).toEqual({ [propertyId('ISBN', renamed.properties, renamed.columnLabels)]: 1 })
  expect(go(there, 'there', 'here')).toEqual({ isbn: 1 })
})

test('a value shows in a column that is added after the move, although another column was renamed', () => {
  const here = {
    tags: [],
    properties: [
      { id: 'phone', label: 'Phone' },
      { id: 'phone-2', label: 'Phone' },
    ],
    columnLabels: { 'prop:phone': 'ISBN' },
  }
  const pages = { here, there: columns() }
  const remap = byNames<Task, 'tags'>((pageId) => pages[pageId as keyof typeof pages], 'tags', 'tags')
  const { properties } = remap(emptyTask({ properties: { 'phone-2': '030' } }), 'here', 'there')
  expect(properties).toEqual({ [propertyId('Phone', pages.there.properties)]: '030' })
})
