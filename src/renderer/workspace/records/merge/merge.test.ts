import { describe, expect, test } from 'vitest'
import { emptyTask, type Task } from '@/features/tasks/model'
import type { WrittenFields } from '../fieldKinds'
import { CONFLICT_POLICY } from '../sending/conflictPolicy'
import type { ListChange } from '../types'
import { mergeList, inverse } from './mergeList'
import { mergeRow } from './mergeRow'

const WRITTEN: WrittenFields<Task> = {
  title: 'text',
  notes: 'words',
  tags: 'value',
  subtasks: { title: 'text' },
  calendar: 'value',
  properties: 'texts',
}

const row = (id: string, fields: Partial<Task> = {}) =>
  emptyTask({ id, title: id, createdAt: `2026-01-01T00:00:00.000${id}`, ...fields })
const rows = (ids: string) => Array.from(ids, (id) => row(id))

const carried = (now: readonly Task[], change: ListChange<Task>, current = (id: string) => id) =>
  mergeList(now, change, {
    current,
    edit(task, before, after) {
      const patch = mergeRow(task, before, after, WRITTEN)
      return Object.keys(patch).length > 0 ? { ...task, ...patch } : task
    },
  })
const ids = (list: readonly Task[]) => list.map(({ id }) => id).join('')

describe('the list', () => {
  test('rows of a file that were stored unheard are not added a second time', () => {
    const createdAt = '2026-01-01T00:00:00.000Z'
    const [stored = [], after = []] = ['xyz', 'abc'].map((all) =>
      Array.from(all, (id) => row(id, { createdAt })),
    )
    expect(carried(stored, { before: [], after })).toBe(stored)
    expect(carried(stored, { before: after, after: [] })).toEqual([])
  })

  test.each([
    ['an added row goes again', 'ABC', 'AB', 'XABCY', 'XABY'],
    ['a deleted one returns behind its neighbour', 'AC', 'ABC', 'XAYC', 'XABYC'],
    ['behind the nearest that is left', 'A', 'ABCD', 'YA', 'YABCD'],
    ['at the top, where it was the first', 'BC', 'ABC', 'XBC', 'AXBC'],
    ['what somebody else deleted stays deleted', 'ABC', 'BAC', 'AC', 'AC'],
    ['a moved row goes back, the rest stays', 'BCDA', 'ABCD', 'BXCDYA', 'ABXCDY'],
    ['all rows can move', 'DCBA', 'ABCD', 'DCXBA', 'ABCDX'],
    ['a row that is there already is not doubled', 'A', 'AB', 'BA', 'BA'],
  ])('%s', (_, before, after, now, result) => {
    expect(ids(carried(rows(now), { before: rows(before), after: rows(after) }))).toBe(result)
  })

  test('a row that was moved away and back has another id and is not doubled', () => {
    const [a, b, c] = rows('ABC') as [Task, Task, Task]
    const back = { ...b, id: 'Z' }
    expect(ids(carried([a, c, back], { before: [a, c], after: [a, b, c] }))).toBe('ACZ')
    const renamed = carried([a, c, back], { before: [a, b, c], after: [a, { ...b, title: 'New' }, c] })
    expect(renamed[2]).toMatchObject({ id: 'Z', title: 'New' })
  })

  test('a row that took the id of the one it replaced makes room for it', () => {
    const [old, imported] = [row('A', { notes: 'old' }), row('T', { title: 'A' })]
    const current = (id: string) => (id === 'T' ? 'A' : id)
    const now = [{ ...imported, id: 'A', notes: 'since' }]
    expect(carried(now, { before: [imported], after: [old] }, current)).toEqual([old])
  })

  test('nothing to do leaves the very same list', () => {
    const now = rows('ABC')
    const change = { before: now, after: now.with(1, row('B', { title: 'New' })) }
    expect(carried(now, inverse(change))).toBe(now)
  })
})

describe('a row', () => {
  const subtasks = (texts: string) =>
    texts.split(' ').map((text) => ({ id: text.slice(0, 1), title: text.slice(1), done: text.endsWith('!') }))

  test.each<[string, Partial<Task>, Partial<Task>, Partial<Task>, Partial<Task>]>([
    ['a field changes', { title: 'A' }, { title: 'B' }, { title: 'A' }, { title: 'B' }],
    ['only while it holds the old value', { title: 'A' }, { title: 'B' }, { title: 'C' }, {}],
    [
      'not where only the server writes',
      { actualMinutes: 1 },
      { actualMinutes: 2 },
      { actualMinutes: 1 },
      {},
    ],
    [
      'tags one by one',
      { tags: ['a', 'b'] },
      { tags: ['b', 'c'] },
      { tags: ['x', 'a', 'b'] },
      { tags: ['x', 'b', 'c'] },
    ],
    [
      'what was added last stands last',
      { tags: ['a'] },
      { tags: ['a', 'c'] },
      { tags: ['a', 'b'] },
      { tags: ['a', 'b', 'c'] },
    ],
    [
      'subtasks by their ids, each field by itself',
      { subtasks: subtasks('1a 2b 3c') },
      { subtasks: subtasks('1a! 3c') },
      { subtasks: subtasks('4d 1a 2b 3z') },
      { subtasks: subtasks('4d 1a! 3z') },
    ],
    [
      'maps by their keys',
      { properties: { a: 1, b: 1, c: 1 } },
      { properties: { a: 2, c: 1, d: 1 } },
      { properties: { a: 1, b: 5, c: 3 } },
      { properties: { a: 2, b: 5, c: 3, d: 1 } },
    ],
    [
      'a link as a whole',
      { calendar: { pageId: 'p', eventId: 'e' } },
      { calendar: { pageId: 'q', eventId: 'f' } },
      { calendar: { pageId: 'p', eventId: 'g' } },
      {},
    ],
    [
      'small tables cell by cell',
      { properties: { table: [['a'], ['b']] } },
      { properties: { table: [['a'], ['c']] } },
      { properties: { table: [['x'], ['b']] } },
      { properties: { table: [['x'], ['c']] } },
    ],
    [
      'those that have got another row as a whole',
      { properties: { table: [['a'], ['b']] } },
      { properties: { table: [['a'], ['c']] } },
      { properties: { table: [['x'], ['b'], ['d']] } },
      {},
    ],
  ])('%s', (_, before, after, now, patch) => {
    const [from, to, task] = [row('A', before), row('A', after), row('A', now)]
    expect(mergeRow(task, from, to, WRITTEN)).toEqual(patch)
  })

  test('what is being typed into an entry arrives, also when the entry did unheard', () => {
    const [from, to, task] = ['1a', '1a 2hello', '1a 2hel 3b'].map((texts) =>
      row('A', { subtasks: subtasks(texts) }),
    ) as [Task, Task, Task]
    expect(mergeRow(task, from, to, WRITTEN, CONFLICT_POLICY.made)).toEqual({
      subtasks: subtasks('1a 2hello 3b'),
    })
  })

  const note = (texts: string) => ({
    notes: texts.split('|')[0]?.slice(1) ?? '',
    blocks: texts.split('|').map((each) => ({ id: each[0], line: each.slice(1) })),
  })

  test.each([
    ['words of one text', '1milk', '1milk, eggs', '1Buy milk', '1Buy milk, eggs'],
    ['a text that somebody else deleted', '1a|2b|3c', '1a|2b, d|3c', '1a|3c', '1a|2b, d|3c'],
    ['one that was only emptied', '1a|2b|3c', '1a|2|3c', '1a|3c', '1a|3c'],
  ])('what two people write at once stays: %s', (_, before, after, now, result) => {
    const fields = { notes: 'words', blocks: { line: 'words' } } as const
    const patch = mergeRow(note(now), note(before), note(after), fields, CONFLICT_POLICY.made)
    expect({ ...note(now), ...patch }).toEqual(note(result))
  })
})
