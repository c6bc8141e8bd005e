/*
 * Checks how a change, given as the state before and after it, is carried over to rows that may
 * have changed in the meantime. The list tests run mergeList with an edit that calls mergeRow, so
 * they cover the matching, the order and the edits together. The row tests call mergeRow directly
 * and compare the patch, which names only the fields that still have to be written.
 */
import { describe, expect, test } from 'vitest'
import { emptyTask, type Task } from '@/features/tasks/model'
import type { WrittenFields } from '../fieldKinds'
import { CONFLICT_POLICY } from '../sending/conflictPolicy'
import type { ListChange } from '../types'
import { mergeList, inverse } from './mergeList'
import { mergeRow } from './mergeRow'

/**
 * A field that is missing here, such as actualMinutes, must not appear in a patch, even if the
 * change names it.
 */
const WRITTEN: WrittenFields<Task> = {
  title: 'text',
  notes: 'words',
  tags: 'value',
  subtasks: { title: 'text' },
  calendar: 'value',
  properties: 'texts',
}

/**
 * The id is part of the creation time, which keeps different rows apart. Tests about imports
 * override it with a shared one.
 */
const row = (id: string, fields: Partial<Task> = {}) =>
  emptyTask({ id, title: id, createdAt: `2026-01-01T00:00:00.000${id}`, ...fields })
const rows = (ids: string) => Array.from(ids, (id) => row(id))

const merged = (now: readonly Task[], change: ListChange<Task>, current = (id: string) => id) =>
  mergeList(now, change, {
    current,
    // Returns the task itself when the patch is empty: mergeEntries compares by identity and gives
    // back the same list only if no entry was replaced.
    edit(task, before, after) {
      const patch = mergeRow(task, before, after, WRITTEN)
      return Object.keys(patch).length > 0 ? { ...task, ...patch } : task
    },
  })
const ids = (list: readonly Task[]) => list.map(({ id }) => id).join('')

describe('merging a list', () => {
  test('does not add imported rows again when the first response was lost', () => {
    const createdAt = '2026-01-01T00:00:00.000Z'
    const [stored = [], after = []] = ['xyz', 'abc'].map((all) =>
      Array.from(all, (id) => row(id, { createdAt })),
    )
    // Neither ids nor titles agree, so the rows are paired by their shared creation time, in
    // order: a with x, b with y, c with z.
    expect(merged(stored, { before: [], after })).toBe(stored)
    expect(merged(stored, { before: after, after: [] })).toEqual([])
  })

  // The columns are before, after, the current list and the result. When A moves from the end to
  // the top, B, C and D are still in ascending order, so only A is taken out and X and Y stay put.
  test.each([
    ['deletes a row', 'ABC', 'AB', 'XABCY', 'XABY'],
    ['restores a deleted row behind its old neighbour', 'AC', 'ABC', 'XAYC', 'XABYC'],
    ['restores rows behind the nearest neighbour that is left', 'A', 'ABCD', 'YA', 'YABCD'],
    ['restores the first row at the top', 'BC', 'ABC', 'XBC', 'AXBC'],
    ['does not restore a row that somebody else has deleted', 'ABC', 'BAC', 'AC', 'AC'],
    ['moves one row and leaves the others in place', 'BCDA', 'ABCD', 'BXCDYA', 'ABXCDY'],
    ['can move all rows', 'DCBA', 'ABCD', 'DCXBA', 'ABCDX'],
    ['does not add a row that is there already', 'A', 'AB', 'BA', 'BA'],
  ])('%s', (_, before, after, now, result) => {
    expect(ids(merged(rows(now), { before: rows(before), after: rows(after) }))).toBe(result)
  })

  test('does not duplicate a row that has a new id because it was moved to another page and back', () => {
    const [a, b, c] = rows('ABC') as [Task, Task, Task]
    const back = { ...b, id: 'Z' }
    expect(ids(merged([a, c, back], { before: [a, c], after: [a, b, c] }))).toBe('ACZ')
    // The row is looked up with its later title, and New matches nothing. The creation time alone,
    // which no other row shares, leads to Z.
    const renamed = merged([a, c, back], { before: [a, b, c], after: [a, { ...b, title: 'New' }, c] })
    expect(renamed[2]).toMatchObject({ id: 'Z', title: 'New' })
  })

  test('does not take an imported row that has come back from another page for a deleted one', () => {
    const createdAt = '2026-01-01T00:00:00.000Z'
    const [a, b, c] = Array.from('ABC', (id) => row(id, { createdAt })) as [Task, Task, Task]
    const now = [c, { ...b, id: 'Z' }]
    const deletion = { before: [a, c], after: [c] }
    // C still has its id, so the creation time that it shares proves nothing about A: Z is left
    // alone and A is inserted at the top.
    expect(ids(merged(now, inverse(deletion)))).toBe('ACZ')
    expect(ids(merged(now, deletion))).toBe('CZ')
  })

  // T leads to A by now and uses up the only current row, which is removed. The old A then finds
  // no match and is inserted as a new row.
  test('restores a replaced row, although the row that replaced it has its id by now', () => {
    const [old, imported] = [row('A', { notes: 'old' }), row('T', { title: 'A' })]
    const current = (id: string) => (id === 'T' ? 'A' : id)
    const now = [{ ...imported, id: 'A', notes: 'since' }]
    expect(merged(now, { before: [imported], after: [old] }, current)).toEqual([old])
  })

  test('returns the same list when there is nothing to change', () => {
    const now = rows('ABC')
    const change = { before: now, after: now.with(1, row('B', { title: 'New' })) }
    expect(merged(now, inverse(change))).toBe(now)
  })
})

describe('merging a row', () => {
  // The first character is the id, the rest the title: 1a! gives id 1, title a! and done true.
  const subtasks = (texts: string) =>
    texts.split(' ').map((text) => ({ id: text.slice(0, 1), title: text.slice(1), done: text.endsWith('!') }))

  test.each<[string, Partial<Task>, Partial<Task>, Partial<Task>, Partial<Task>]>([
    ['changes a field', { title: 'A' }, { title: 'B' }, { title: 'A' }, { title: 'B' }],
    [
      'keeps a field that somebody else has changed since',
      { title: 'A' },
      { title: 'B' },
      { title: 'C' },
      {},
    ],
    [
      'leaves out fields that only the server writes',
      { actualMinutes: 1 },
      { actualMinutes: 2 },
      { actualMinutes: 1 },
      {},
    ],
    [
      'merges tags one by one',
      { tags: ['a', 'b'] },
      { tags: ['b', 'c'] },
      { tags: ['x', 'a', 'b'] },
      { tags: ['x', 'b', 'c'] },
    ],
    [
      'keeps the newest tag last',
      { tags: ['a'] },
      { tags: ['a', 'c'] },
      { tags: ['a', 'b'] },
      { tags: ['a', 'b', 'c'] },
    ],
    [
      'merges subtasks by their ids, field by field',
      { subtasks: subtasks('1a 2b 3c') },
      { subtasks: subtasks('1a! 3c') },
      { subtasks: subtasks('4d 1a 2b 3z') },
      { subtasks: subtasks('4d 1a! 3z') },
    ],
    [
      'merges maps key by key',
      { properties: { a: 1, b: 1, c: 1 } },
      { properties: { a: 2, c: 1, d: 1 } },
      { properties: { a: 1, b: 5, c: 3 } },
      { properties: { a: 2, b: 5, c: 3, d: 1 } },
    ],
    [
      'treats a link as a single value',
      { calendar: { pageId: 'p', eventId: 'e' } },
      { calendar: { pageId: 'q', eventId: 'f' } },
      { calendar: { pageId: 'p', eventId: 'g' } },
      {},
    ],
    [
      'merges small tables cell by cell',
      { properties: { table: [['a'], ['b']] } },
      { properties: { table: [['a'], ['c']] } },
      { properties: { table: [['x'], ['b']] } },
      { properties: { table: [['x'], ['c']] } },
    ],
    [
      'treats a table with a new row as a single value',
      { properties: { table: [['a'], ['b']] } },
      { properties: { table: [['a'], ['c']] } },
      { properties: { table: [['x'], ['b'], ['d']] } },
      {},
    ],
  ])('%s', (_, before, after, now, patch) => {
    const [from, to, task] = [row('A', before), row('A', after), row('A', now)]
    expect(mergeRow(task, from, to, WRITTEN)).toEqual(patch)
  })

  test('saves the rest of a new entry that an earlier request has stored in part', () => {
    const [from, to, task] = ['1a', '1a 2hello', '1a 2hel 3b'].map((texts) =>
      row('A', { subtasks: subtasks(texts) }),
    ) as [Task, Task, Task]
    // Entry 2 is new in the change but already stored as hel: the longer text replaces it, and 3b
    // stays.
    expect(mergeRow(task, from, to, WRITTEN, CONFLICT_POLICY.made)).toEqual({
      subtasks: subtasks('1a 2hello 3b'),
    })
  })

  // The first part fills both notes and blocks, so one string tests a plain text and a text inside
  // an entry.
  const note = (texts: string) => ({
    notes: texts.split('|')[0]?.slice(1) ?? '',
    blocks: texts.split('|').map((each) => ({ id: each[0], line: each.slice(1) })),
  })

  // Block 2 comes back when the edit has added words, as from b to b, d, but not when it was
  // emptied.
  test.each([
    ['merges the words of a text', '1milk', '1milk, eggs', '1Buy milk', '1Buy milk, eggs'],
    [
      'restores an edited text that somebody else has deleted',
      '1a|2b|3c',
      '1a|2b, d|3c',
      '1a|3c',
      '1a|2b, d|3c',
    ],
    ['does not restore a deleted text that was only emptied', '1a|2b|3c', '1a|2|3c', '1a|3c', '1a|3c'],
  ])('%s', (_, before, after, now, result) => {
    const fields = { notes: 'words', blocks: { line: 'words' } } as const
    const patch = mergeRow(note(now), note(before), note(after), fields, CONFLICT_POLICY.made)
    expect({ ...note(now), ...patch }).toEqual(note(result))
  })
})
