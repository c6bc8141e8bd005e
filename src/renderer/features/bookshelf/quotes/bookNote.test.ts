/*
 * Checks how the quotes of a book end up in a note, using plain objects and no rendering or
 * server. A table drives withBookQuotes over different first sheets, and the later tests look at
 * block ids, the lookup order of findBookNote and the text of an attribution. The table cases
 * share one book with two quotes, each of which becomes a quote block followed by a text block.
 */
import { expect, test } from 'vitest'
import { emptyBlock, emptyNote, type BlockTypeId } from '@/features/notes/model'
import { emptyBook, emptyQuote } from '../model'
import { attribution, findBookNote, withBookQuotes } from './bookNote'

/**
 * The double space in the first quote is deliberate: it must survive copying, yet still match
 * "Clay waits." in a note.
 */
const book = emptyBook({ id: 'b1', title: 'Kiln', quotes: [emptyQuote('Clay  waits.'), emptyQuote('Fire')] })
const blocks = (texts: [BlockTypeId, string][]) => texts.map(([type, text]) => emptyBlock(type, { text }))

test.each<[string, [BlockTypeId, string][], string[] | undefined]>([
  [
    'a blank end',
    [
      ['text', 'Mine'],
      ['text', ' '],
      ['text', ''],
    ],
    ['Mine', 'Clay  waits.', '— Kiln', 'Fire', '— Kiln'],
  ],
  ['a heading at the end', [['heading', '']], ['', 'Clay  waits.', '— Kiln', 'Fire', '— Kiln']],
  ['a quote in different whitespace', [['quote', ' clay\nWAITS.']], [' clay\nWAITS.', 'Fire', '— Kiln']],
  [
    'all quotes',
    [
      ['quote', 'Fire'],
      ['quote', 'Clay waits.'],
    ],
    undefined,
  ],
])('adds only the missing quotes to a note with %s', (_name, own, expected) => {
  const second = { id: 'sh-2', name: 'Mine', blocks: blocks([['text', '']]) }
  const note = emptyNote({ sheets: [{ id: 'sh-1', name: 'Sheet 1', blocks: blocks(own) }, second] })
  const { sheets } = withBookQuotes(note, book)
  expect(sheets?.[0]?.blocks.map(({ text }) => text)).toEqual(expected)
  // If nothing is missing, the result has no sheets and both sides are undefined. Otherwise the
  // second sheet must be the very same object, since quotes go into the first sheet.
  expect(sheets?.[1]).toBe(expected && second)
})

test('a quote gets the same block ids in every window, and new ones if the old blocks were edited', () => {
  const empty = emptyNote({ sheets: [{ id: 'sh-1', name: 'Sheet 1', blocks: [] }] })
  const written = { ...empty, ...withBookQuotes(empty, book) }
  // Equality covers the block ids too, so an id made at random on each call would fail here.
  expect(withBookQuotes(empty, book)).toEqual({ sheets: written.sheets })
  const changed = written.sheets.map((sheet) => ({
    ...sheet,
    blocks: sheet.blocks.map((block) => ({ ...block, text: 'Mine' })),
  }))
  // The edited texts no longer match, so both quotes count as missing while their ids are still
  // taken. Four old blocks plus four with fresh ids give 8.
  const ids = withBookQuotes({ ...written, sheets: changed }, book).sheets?.[0]?.blocks.map(({ id }) => id)
  expect(new Set(ids).size).toBe(8)
})

test('finds the note of a book by its id, then by its book, then by its title', () => {
  const titled = emptyNote({ title: 'Quotes — Kiln' })
  const marked = emptyNote({ source: { kind: 'book', bookId: 'b1' } })
  const named = emptyNote({ id: 'n1' })
  const other = emptyNote({ title: 'Kiln', source: { kind: 'book', bookId: 'b2' } })
  // Each later call drops the previous winner. The titled note stands before the marked one, which
  // shows that the kind of match decides and not the position in the list.
  expect(findBookNote([other, titled, marked, named], book, 'n1')).toBe(named)
  expect(findBookNote([other, titled, marked], book, 'n1')).toBe(marked)
  expect(findBookNote([other, titled], book, null)).toBe(titled)
  expect(findBookNote([other], book, null)).toBeUndefined()
})

test('an attribution names the book, its author and the page', () => {
  const book = emptyBook({ title: 'Emma', author: 'Jane Austen' })
  expect(attribution(book, { page: '42' })).toBe('— Emma, Jane Austen, p. 42')
  expect(attribution(book, { page: 'ch. 3' })).toBe('— Emma, Jane Austen, ch. 3')
  expect(attribution(emptyBook(), { page: '' })).toBe('— Untitled book')
})
