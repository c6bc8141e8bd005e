/*
 * Checks the functions that order, filter, size, rename and move columns, without rendering a
 * table. Four sample columns stand for the cases that matter: a leading one, two built-in ones and
 * a custom property. Each test passes partial settings, since a missing setting means that the
 * user changed nothing. Expected orders are written as ids joined by spaces.
 */
import { describe, expect, test } from 'vitest'
import { labelsAfter, orderAfter, stepColumn } from './columnEdits'
import { orderColumns, visibleColumns, type TableColumn } from './columns'

/**
 * Being fixed, it has to come first in any stored order. Its 2.75rem are the 44px in the sums
 * below, at 16px per rem.
 */
const check: TableColumn = { id: 'check', label: '✓', width: '2.75rem', min: 2.75, fixed: true }
const name: TableColumn = { id: 'name', label: 'Name', width: 'minmax(14rem, 2fr)', min: 14 }
const due: TableColumn = { id: 'due', label: 'Due date', width: '8.5rem', min: 8.5 }
const cost: TableColumn = { id: 'prop:cost', label: 'Cost', width: 'minmax(6.03rem, 6.03rem)', min: 6.03 }
const COLUMNS = [check, name, due, cost]
const ids = (columns: readonly TableColumn[]) => columns.map(({ id }) => id).join(' ')

test.each([
  { case: 'an empty order', order: [], shown: 'check name due prop:cost' },
  {
    case: 'an order with a deleted column',
    order: ['check', 'old', 'due', 'name', 'prop:cost'],
    shown: 'check due name prop:cost',
  },
  { case: 'an order without newer columns', order: ['check', 'due'], shown: 'check due name prop:cost' },
  {
    case: 'an order that moves the leading column',
    order: ['due', 'name', 'check'],
    shown: 'check due name prop:cost',
  },
  {
    case: 'an order that names a column twice',
    order: ['due', 'name', 'due'],
    shown: 'check due name prop:cost',
  },
])('sorts the columns by $case', ({ order, shown }) => {
  // Ids without a column are dropped, repeated ones count once, and columns that the order does
  // not name follow in declared order.
  expect(ids(orderColumns(order, COLUMNS))).toBe(shown)
})

describe('the visible columns', () => {
  test('leave out what is switched off, but never the leading column', () => {
    // The setting for `check` has no effect because the column is fixed. The property column is
    // not mentioned in the setting and therefore stays visible.
    const { visible } = visibleColumns({ columns: { check: false, due: false, name: true } }, COLUMNS)
    expect(ids(visible)).toBe('check name prop:cost')
  })

  test('use the stored widths, and the current width of a column that is being resized', () => {
    const settings = { columnWidths: { due: 300, name: 400 } }
    // The stored widths replace the tracks of two columns. The others add their initial widths:
    // 2.75 × 16 = 44, and 6.03 × 16 = 96.48, rounded to 96.
    expect(visibleColumns(settings, COLUMNS)).toMatchObject({
      template: '2.75rem 400px 300px minmax(6.03rem, 6.03rem)',
      minWidth: `${44 + 400 + 300 + 96}px`,
    })
    // The draft of 140 wins over the stored 300, while `name` keeps its stored 400.
    expect(visibleColumns(settings, COLUMNS, { due: 140 }).template).toContain('400px 140px')
  })

  test('are together as wide as their initial widths, even if some can be made narrower', () => {
    const columns = [
      { ...name, min: 10 },
      { ...due, min: 5 },
      { ...check, width: 'minmax(36px, 1fr)', min: 1 },
    ]
    // The first size in each `width` counts where it exceeds `min`: 14rem is 224px although `min`
    // is 160px, and 36px is taken as it is.
    expect(visibleColumns({}, columns).minWidth).toBe(`${224 + 136 + 36}px`)
  })

  test('keep their built-in label beside the one that the user has given them', () => {
    const [, , column] = visibleColumns({ columnLabels: { due: 'Due' } }, COLUMNS).visible
    expect(column).toMatchObject({ label: 'Due', defaultLabel: 'Due date', sized: false })
  })
})

// Index 0 is out of bounds on the left, so neither `name` at index 1 can go left nor `check` move
// at all. On the right, `cost` is already last.
test.each([
  { id: 'name', delta: -1, moved: undefined },
  { id: 'check', delta: 1, moved: undefined },
  { id: 'cost', delta: 1, moved: undefined },
  { id: 'due', delta: -1, moved: 'check due name cost' },
] as const)('moving $id by $delta gives the order $moved', ({ id, delta, moved }) => {
  expect(stepColumn(['check', 'name', 'due', 'cost'], id, delta)?.join(' ')).toBe(moved)
})

test('a hidden column keeps its place when another one moves past it', () => {
  const settings = { columns: { due: false } }
  // The visible ids fill the places 0, 1 and 3, which visible columns had before. The hidden `due`
  // stays at place 2.
  expect(orderAfter(settings, COLUMNS, ['check', 'prop:cost', 'name'])).toEqual([
    'check',
    'prop:cost',
    'due',
    'name',
  ])
})

// In each case the old label "Until" goes. It is replaced only by a text that, once trimmed, is
// neither empty nor the built-in label.
test.each([
  { typed: '  Due ', labels: { name: 'Task', due: 'Due' } },
  { typed: 'Due date', labels: { name: 'Task' } },
  { typed: '   ', labels: { name: 'Task' } },
])('stores the labels $labels when $typed is typed', ({ typed, labels }) => {
  const settings = { columnLabels: { name: 'Task', due: 'Until' } }
  expect(labelsAfter(settings, 'due', 'Due date', typed)).toEqual(labels)
})
