import { expect, test } from 'vitest'
import { emptyBlock, emptyNote, emptySheet, isBlankNote, sheetOf } from './model'

test.each<[string, Parameters<typeof emptyNote>[0], boolean]>([
  ['a new one', {}, true],
  ['one with blanks only', { title: ' ', body: '\n ' }, true],
  ['one without sheets', { sheets: [] }, true],
  ['one whose cover was taken away', { coverOff: true, pinned: true }, true],
  ['one with a text', { body: ' x ' }, false],
  ['one with a category', { tags: ['ideas'] }, false],
  ['one with an empty table', { sheets: [emptySheet('A', [emptyBlock('table')])] }, false],
  ['one with two empty sheets', { sheets: [emptySheet(), emptySheet()] }, false],
])('%s: blank is %s', (_, fields, blank) => {
  expect(isBlankNote(emptyNote(fields))).toBe(blank)
})

test('a text handed over is kept as it is, and every note has a sheet to show', () => {
  const note = emptyNote({ body: ' x ' })
  expect(note.sheets[0]?.blocks[0]?.text).toBe(' x ')
  expect(note).not.toHaveProperty('body')
  expect(sheetOf(note, 'gone')).toBe(note.sheets[0])
  expect(sheetOf({ sheets: [] }).blocks).toHaveLength(1)
})
