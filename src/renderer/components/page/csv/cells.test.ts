/*
 * Pins down how the text of single cells becomes option ids, lists, answers and numbers, and how
 * ids and lists are written back as text; an expected null means that the cell is empty or has no
 * valid reading.
 */
import { describe, expect, test } from 'vitest'
import {
  joinList,
  labelOf,
  matchOption,
  optionReader,
  parseBool,
  parseCount,
  parseNumber,
  splitList,
} from './cells'

describe('choices', () => {
  // The last two options have each other's name as id, so the cell "Work" must give "errands":
  // labels are compared before ids.
  const tags = [
    { id: 'in_progress', label: 'In progress' },
    { id: 't1', label: '仕事' },
    { id: 't2', label: '買い物' },
    { id: 't3', label: 'Größe' },
    { id: 't4', label: '🎯' },
    { id: 'work', label: 'Errands' },
    { id: 'errands', label: 'Work' },
  ]

  test.each([
    ['IN PROGRESS (now)', 'in_progress'],
    ['in-progress', 'in_progress'],
    ['買い物', 't2'],
    ['T1', 't1'],
    ['größe', 't3'],
    ['🎯', 't4'],
    ['Work', 'errands'],
    ['Grüße', null],
    ['家', null],
    ['  ', null],
  ])('the cell "%s" is read as %s', (cell, id) => {
    expect(matchOption(cell, tags)).toBe(id)
  })

  test('unknown labels become ids, and ids without a label are written as they are', () => {
    const read = optionReader([...tags, { id: 'c', label: 'C' }])
    expect(read('仕事; Side Project!;家;;')).toEqual(['t1', 'side-project', '家'])
    // The same reader goes on from the line above. "C++" and "C#" must not fall together with the
    // option "c", while "c++" is the same label as "C++", so five items give four ids.
    expect(read('c; C++; C#; side project!; c++')).toEqual(['c', 'C++', 'C#', 'side-project'])
    expect([labelOf('t2', tags), labelOf('家', tags), labelOf(null, tags)]).toEqual(['買い物', '家', ''])
  })
})

test('a list is split at semicolons and line breaks only', () => {
  expect(splitList('a, b; c;;\n d；e ')).toEqual(['a, b', 'c', 'd；e'])
  expect(joinList(['a', '', null, 'b'])).toBe('a; b')
})

test.each([
  ['YES', true],
  [' x ', true],
  ['✓', true],
  ['no', false],
  ['FALSE', false],
  ['maybe', null],
  ['', null],
])('the cell "%s" is read as %s', (cell, value) => {
  expect(parseBool(cell)).toBe(value)
})

// A count must be whole: "1,5" is 1.5 and so no count, while the point in "1.234" groups digits
// and gives 1234.
test.each([
  ['1,234.50', 1234.5, null],
  ['1,5', 1.5, null],
  ['1.234', 1.234, 1234],
  ['300.0', 300, 300],
  ['90 min', 90, 90],
  ['-3', -3, -3],
  ['4/5', null, null],
  ['', null, null],
])('the cell "%s" is the number %s and the count %s', (cell, number, count) => {
  expect([parseNumber(cell), parseCount(cell)]).toEqual([number, count])
})
