import { expect, test } from 'vitest'
import {
  addColumn,
  addRow,
  canRemoveRow,
  removeColumn,
  removeRow,
  setCell,
  type TableRows,
} from './tableEdits'

/** "ab c" is a header of two cells and a row of one. */
const read = (text: string): TableRows => text.split(' ').map((row) => Array.from(row))
const write = (rows: TableRows) => rows.map((row) => row.map((cell) => cell || '_').join('')).join(' ')

test.each<[string, string, (rows: TableRows) => TableRows, string]>([
  ['a cell is written', 'ab cd', (r) => setCell(r, 1, 0, 'x'), 'ab xd'],
  ['a short row is filled up', 'abc d', (r) => setCell(r, 1, 2, 'x'), 'abc d_x'],
  ['surplus cells stay', 'a bc', (r) => setCell(r, 1, 0, 'x'), 'a xc'],
  ['a row is added at the end', 'ab cd', (r) => addRow(r), 'ab cd __'],
  ['or right below the header', 'ab cd', (r) => addRow(r, 0), 'ab __ cd'],
  ['a column is added at the end', 'ab cd', (r) => addColumn(r), 'ab_ cd_'],
  ['or after another one, in short rows too', 'abc d', (r) => addColumn(r, 1), 'ab_c d__'],
  ['a row goes', 'ab cd ef', (r) => removeRow(r, 1), 'ab ef'],
  ['a column goes', 'ab cd e', (r) => removeColumn(r, 1), 'a c e'],
])('%s', (_, before, edit, after) => {
  expect(write(edit(read(before)))).toBe(after)
})

test('the header and one row stay', () => {
  expect([0, 1].map((row) => canRemoveRow(read('a b'), row))).toEqual([false, false])
  expect([0, 1].map((row) => canRemoveRow(read('a b c'), row))).toEqual([false, true])
})
