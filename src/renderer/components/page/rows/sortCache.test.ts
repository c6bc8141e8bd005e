import { expect, test, vi } from 'vitest'
import { createSortCache } from './sortCache'

interface Row {
  day: number
  title: string
  hidden?: boolean
}

const rows: Row[] = [3, 1, 2, 1].map((day, index) => ({ day, title: `Row ${index}` }))
const changed = (index: number, fields: Partial<Row>) =>
  rows.map((row, each) => (each === index ? { ...row, ...fields } : row))

test.each([
  { case: 'a title changes', next: changed(1, { title: 'New' }), sortsAgain: false },
  { case: 'a day changes', next: changed(0, { day: 0 }), sortsAgain: true },
  { case: 'a row no longer matches', next: changed(2, { hidden: true }), sortsAgain: true },
  {
    case: 'two rows have swapped places',
    next: [rows[0], rows[3], rows[2], rows[1]] as Row[],
    sortsAgain: false,
  },
  { case: 'a row is deleted', next: rows.slice(1), sortsAgain: true },
])('returns the same rows as a full sort after $case', ({ next, sortsAgain }) => {
  const arrange = vi.fn((all: readonly Row[]) =>
    all.filter(({ hidden }) => !hidden).sort((a, b) => a.day - b.day),
  )
  const sortCached = createSortCache<Row>()
  sortCached(rows, 'day', arrange)
  arrange.mockClear()
  expect(sortCached(next, 'day', arrange)).toEqual(arrange([...next]))
  expect(arrange.mock.calls.some(([all]) => all === next)).toBe(sortsAgain)
})
