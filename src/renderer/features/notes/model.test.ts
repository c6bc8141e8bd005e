/*
 * Checks the rules of the note model on notes and blocks made by its own factories: when a note
 * counts as blank, what a new note and a converted block contain, and how words and previews are
 * taken from the blocks. No stored notes are involved.
 */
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

// The fields go through emptyNote, so `body` ends up as the text of the first block. An empty
// table is content because of its type, whatever its cells hold.
test.each<[string, Parameters<typeof emptyNote>[0], boolean]>([
  ['a new note', {}, true],
  ['a note with only whitespace', { title: ' ', body: '\n ' }, true],
  ['a note without sheets', { sheets: [] }, true],
  ['a pinned note without a cover', { coverOff: true, pinned: true }, true],
  ['a note with a text', { body: ' x ' }, false],
  ['a note with a category', { tags: ['ideas'] }, false],
  ['a note with an empty table', { sheets: [emptySheet('A', [emptyBlock('table')])] }, false],
  ['a note with two empty sheets', { sheets: [emptySheet(), emptySheet()] }, false],
])('%s is blank: %s', (_, fields, blank) => {
  expect(isBlankNote(emptyNote(fields))).toBe(blank)
})

test('an empty note keeps the given text, and there is always a sheet to show', () => {
  const note = emptyNote({ body: ' x ' })
  expect(note.sheets[0]?.blocks[0]?.text).toBe(' x ')
  expect(note).not.toHaveProperty('body')
  expect(sheetOf(note, 'gone')).toBe(note.sheets[0])
  expect(sheetOf({ sheets: [] }).blocks).toHaveLength(1)
})

test('a block that gets another type keeps its text, but no other field', () => {
  const todo = emptyBlock('todo', { text: 'x', done: true })
  expect(convertBlock(todo, 'bullet')).toEqual({ id: todo.id, type: 'bullet', text: 'x' })
  expect(convertBlock(todo, 'divider')).toEqual({ id: todo.id, type: 'divider', text: '' })
  // The new block starts from the defaults of its type, so even a heading turned into a heading
  // falls back to level 2.
  expect(convertBlock(emptyBlock('heading', { level: 1 }), 'heading').level).toBe(2)
})

test('words are counted in all blocks, and the preview on a card skips empty ones', () => {
  const blocks = [
    emptyBlock('text', { text: 'Hello' }),
    emptyBlock('text', { text: ' ' }),
    emptyBlock('divider'),
    emptyBlock('table', { rows: [['one', 'two']] }),
  ]
  const sheet = emptySheet('A', blocks)
  // The texts have 5, 1, 0 and 7 characters, the table counting as "one two". The empty one is
  // dropped, and two separators between the other three give 15.
  expect(countWords(sheet)).toEqual({ words: 3, characters: 15 })
  expect(previewBlocks({ sheets: [sheet] })).toEqual([blocks[0], blocks[3]])
})
