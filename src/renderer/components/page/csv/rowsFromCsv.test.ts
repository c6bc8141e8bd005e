/*
 * Feeds short CSV texts through `rowsFromCsv` and merges the result into a page given as an array.
 * The columns cover plain text, a day, a parsed number, a list and one column that is only
 * exported. `read` fixes the options, and `mergeInto` must be called on its result before rows can
 * be compared. Warnings and errors are compared as whole sentences.
 */
import { expect, test } from 'vitest'
import { rowsToCsv, type CsvColumn } from './columns'
import { items } from './items'
import { day, parsed, text } from './kinds'
import { parseNumber } from './cells'
import { rowsFromCsv } from './rowsFromCsv'

interface Row {
  id: string
  title: string
  due: string | null
  size: number | null
  steps: { id: string; name: string }[]
  link: string | null
  isSample?: boolean
}

/**
 * The id "new" shows in the results which rows and steps the import created, as opposed to those
 * it took from the page.
 */
const row = (fields: Partial<Row>): Row => ({
  ...{ id: 'new', title: '', due: null, size: null, steps: [], link: null },
  ...fields,
})

const columns: readonly CsvColumn<Row>[] = [
  ['Title', 'title', text, 'name'],
  ['Due date', 'due', day, 'date'],
  ['Size (cm)', 'size', parsed<number | null>('size', parseNumber, null)],
  [
    'Steps',
    'steps',
    items({
      what: 'step',
      write: ({ name }: Row['steps'][number]) => name,
      // A step called "?" counts as unreadable, which lets a test fail a single item on purpose.
      reader: () => (name) => (name === '?' ? null : { id: 'new', name }),
      name: ({ name }) => name,
      own: ['id'],
    }),
  ],
  ['Link', ({ link }) => link],
]

const read = (...lines: string[]) =>
  rowsFromCsv<Row>(lines.join('\n'), {
    columns,
    needsOneOf: ['Title', 'Steps'],
    aim: 'import',
    createRow: row,
    identityOf: ({ title }) => [title],
  })

// If two headers have the same key, the later one wins: "new" is read from `title`, and the first
// ` Title ` is reported as unread. "beyond" is ignored because `DUE_DATE` already filled that row,
// and "more" lies past the last header.
test('columns are found by any of their names in any spelling', () => {
  const { mergeInto, warnings } = read(
    ' Title ,DUE_DATE,name,Size,title,Date',
    'old, 2026-03-09 ,,,new,beyond',
    ',,Ann,2',
    ',,,,Bob,1.2.2026,more',
  )
  expect(mergeInto([])).toEqual([
    row({ title: 'new', due: '2026-03-09' }),
    row({ title: 'Ann', size: 2 }),
    row({ title: 'Bob', due: '2026-02-01' }),
  ])
  expect(warnings).toEqual(['Not read: Title, a column without a name.'])
})

// "3/4/2026" counts as unreadable, since no other date in the column shows the order. `Empty` is
// not reported because it contains nothing.
test('the report contains unread cells and columns, except columns that are only exported', () => {
  const { count, warnings } = read(
    'Title,Date,Size,Link,Rating,Wert,Größe,Empty',
    'A,soon,big,x,5,,1',
    'B,3/4/2026,2,y,,7,',
    'C,,,,,,',
  )
  expect([count, warnings]).toEqual([
    3,
    ['2 dates and 1 size could not be read.', 'Not read: Rating, Wert, Größe.'],
  ])
})

test('an existing row keeps the fields that the file does not change', () => {
  const known = row({
    id: '1',
    title: 'Desk',
    size: 80,
    link: 'x',
    due: 'soon',
    steps: [{ id: 's', name: 'a; b' }],
  })
  // Both twins have the same identity, the title, so only their other cells can tell them apart.
  const twins = [row({ id: '2', title: 'Oak', size: 1 }), row({ id: '3', title: 'Oak', size: 2, link: 'z' })]
  const page = [known, ...twins]
  expect(read(...rowsToCsv(columns, page).split('\r\n')).mergeInto(page)).toEqual(page)

  // The first line finds the twin of size 2, although that twin comes second on the page.
  // "Oak,big,Plan" then gets the remaining twin and keeps its size of 1. The last line finds no
  // twin left and becomes a new row.
  const [second, first, desk, other] = read(
    'Title,Size,Steps',
    'Oak,2',
    'Oak,big,Plan',
    'Desk,90,a; b; c',
    'Oak,2',
  ).mergeInto([{ ...known, isSample: true }, ...twins])
  // An unchanged row must be the same object, not just an equal one.
  expect(second).toBe(twins[1])
  expect(first).toEqual({ ...twins[0], steps: [{ id: 'new', name: 'Plan' }] })
  expect(desk).toMatchObject({ id: '1', size: 90, link: 'x', due: 'soon', isSample: false })
  expect(other).toEqual(row({ title: 'Oak', size: 2 }))
})

test('unchanged items of a list keep their ids, and a list stays as it is if none of its items can be read', () => {
  const known = row({
    id: '1',
    title: 'A',
    steps: ['a', 'b', 'a'].map((name, id) => ({ id: String(id), name })),
  })
  // Each id is handed out once, in order: the first "a" takes 0, the second takes 2, and "c" has
  // no match.
  const [next] = read('Title,Steps', 'A,b; a; c; a').mergeInto([known])
  expect(next?.steps.map(({ id }) => id)).toEqual(['1', '0', 'new', '2'])
  expect(read('Title,Steps', 'A,?').mergeInto([known])).toEqual([known])
})

test('a file without rows or without a required column is refused', () => {
  expect(() => read('Title')).toThrow('That file has no rows in it.')
  expect(() => read('Task title,Size', 'A,1')).toThrow(
    'That file has no Title or Steps column, so there is nothing to import.',
  )
})
