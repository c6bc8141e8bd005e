/*
 * Checks what each edit of a note's sheets returns: the new list, and for adding, deleting and
 * duplicating also the sheet that is active or where the new one lands. The sheets are built in
 * memory and handed over as plain arrays, so neither an editor nor a stored note is needed.
 */
import { expect, test } from 'vitest'
import { emptyBlock, emptySheet, type Sheet } from '../../model'
import { addSheet, duplicateSheet, removeSheet, renameSheet } from './sheetEdits'

/**
 * The id equals the name, so a case can point to a sheet by its letter.
 */
const sheets = (names: string): Sheet[] => names.split(' ').map((name) => ({ ...emptySheet(name), id: name }))

test.each([
  ['a b c', 'c', 'c', 'a b', 'b'],
  ['a b c', 'a', 'a', 'b c', 'b'],
  ['a b c', 'a', 'c', 'b c', 'c'],
  ['a', 'a', 'a', 'a', 'a'],
])(
  'in a note with the sheets "%s", deleting %s while %s is active leaves "%s" with %s active',
  (names, id, shown, left, active) => {
    const edit = removeSheet(sheets(names), id, shown)
    expect([edit.sheets.map(({ name }) => name).join(' '), edit.active]).toEqual([left, active])
  },
)

test('new sheets are numbered, and a copy follows its sheet and has its own blocks', () => {
  const [first, last] = sheets('a b') as [Sheet, Sheet]
  first.blocks = [emptyBlock('table')]
  const added = addSheet([first, last])
  expect(added.sheets.at(-1)).toMatchObject({ id: added.active, name: 'Sheet 3' })

  const copied = duplicateSheet([first, last], 'a')
  expect(copied.sheets.map(({ name }) => name)).toEqual(['a', 'a (copy)', 'b'])
  const copy = copied.sheets[1]?.blocks[0]
  expect(copy?.id).not.toBe(first.blocks[0]?.id)
  // Compared by identity: a row array shared with the original would fail here even though its
  // cells are equal.
  expect(copy?.rows?.[0]).not.toBe(first.blocks[0]?.rows?.[0])
})

test('renaming a sheet trims the new name and ignores a blank one', () => {
  expect([' x ', '  '].map((name) => renameSheet(sheets('a'), 'a', name)[0]?.name)).toEqual(['x', 'a'])
})
