/*
 * Checks the table edits on tables written as short strings: `read` turns a string into rows, the
 * edit runs on them, and `write` turns the result back into a string to compare.
 */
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

/** Creates a table: "ab c" stands for a header with two cells and a row with one. */
const read = (text: string): TableRows => text.split(' ').map((row) => Array.from(row))
/**
 * Shows a blank cell as `_`, which sets it apart from a missing one: `[['a', ''], ['b']]` becomes
 * "a_ b".
 */
const write = (rows: TableRows) => rows.map((row) => row.map((cell) => cell || '_').join('')).join(' ')

test.each<[string, string, (rows: TableRows) => TableRows, string]>([
  ['sets a cell', 'ab cd', (r) => setCell(r, 1, 0, 'x'), 'ab xd'],
  ['adds the missing cells of a short row', 'abc d', (r) => setCell(r, 1, 2, 'x'), 'abc d_x'],
  ['keeps surplus cells', 'a bc', (r) => setCell(r, 1, 0, 'x'), 'a xc'],
  ['adds a row at the end', 'ab cd', (r) => addRow(r), 'ab cd __'],
  ['adds a row right below the header', 'ab cd', (r) => addRow(r, 0), 'ab __ cd'],
  ['adds a column at the end', 'ab cd', (r) => addColumn(r), 'ab_ cd_'],
  ['adds a column after another one, also in short rows', 'abc d', (r) => addColumn(r, 1), 'ab_c d__'],
  ['deletes a row', 'ab cd ef', (r) => removeRow(r, 1), 'ab ef'],
  ['deletes a column', 'ab cd e', (r) => removeColumn(r, 1), 'a c e'],
])('%s', (_, before, edit, after) => {
  expect(write(edit(read(before)))).toBe(after)
})

test('the header and the last remaining row cannot be deleted', () => {
  // "a b" is a header and one row, so neither may go. With "a b c", row 1 may go because row 2
  // remains.
  expect([0, 1].map((row) => canRemoveRow(read('a b'), row))).toEqual([false, false])
  expect([0, 1].map((row) => canRemoveRow(read('a b c'), row))).toEqual([false, true])
})
