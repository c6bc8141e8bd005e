import { expect, test } from 'vitest'
import {
  convertBlock,
  countWords,
  emptyBlock,
  emptyNote,
  emptySheet,
  isBlankNote,
  previewBlocks,
  sheetOf,
} from './model'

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

test('a block that becomes another type keeps its text, and nothing else', () => {
  const todo = emptyBlock('todo', { text: 'x', done: true })
  expect(convertBlock(todo, 'bullet')).toEqual({ id: todo.id, type: 'bullet', text: 'x' })
  expect(convertBlock(todo, 'divider')).toEqual({ id: todo.id, type: 'divider', text: '' })
  expect(convertBlock(emptyBlock('heading', { level: 1 }), 'heading').level).toBe(2)
})

test('words are counted over all blocks; a card skips what is empty', () => {
  const blocks = [
    emptyBlock('text', { text: 'Hello' }),
    emptyBlock('text', { text: ' ' }),
    emptyBlock('divider'),
    emptyBlock('table', { rows: [['one', 'two']] }),
  ]
  const sheet = emptySheet('A', blocks)
  expect(countWords(sheet)).toEqual({ words: 3, characters: 15 })
  expect(previewBlocks({ sheets: [sheet] })).toEqual([blocks[0], blocks[3]])
})
