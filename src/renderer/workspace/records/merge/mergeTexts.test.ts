import { expect, test } from 'vitest'
import { mergeTexts } from './mergeTexts'

test('what is taken back leaves what others have written', () => {
  expect(mergeTexts('milk, eggs, bread', 'milk, eggs', 'milk', false)).toBe('milk, bread')
  expect(mergeTexts('Call Tam', 'Call Tom', 'Call Tim', false)).toBe('Call Tam')
})

test.each([
  ['words at both ends', 'milk', 'milk, eggs', 'Buy milk', 'Buy milk, eggs'],
  ['words at the same end', 'milk', 'milk, eggs', 'milk, bread', 'milk, bread, eggs'],
  ['the same words, typed on', 'milk', 'milk, eggs', 'milk, eg', 'milk, eggs'],
  ['words that were joined before', 'milk', 'milk, eggs', 'milk, bread, eggs', 'milk, bread, eggs'],
  ['the same words, typed on elsewhere', '', 'Two pairs of ', 'Two pairs of socks', 'Two pairs of socks'],
  ['letters of different words', 'one two three', 'One two three', 'one two tree', 'One two tree'],
  ['different letters of a word', 'Call Tim now', 'Call Tom now', 'Call Tam now', 'Call Tam Tom now'],
  ['both ends of a word', 'color', 'colour', 'colors', 'colours'],
  ['words between two emoji', '😀😁', '😁', '😀 and 😁', ' and 😁'],
  ['letters that are not there yet', 'milks', 'milks!', 'milk', 'milks!'],
  [
    'words that are not there yet',
    'Lisbon in May',
    'Lisbon in May or June',
    'Lisbon',
    'Lisbon in May or June',
  ],
  ['a word that gave way to another', 'Blue', 'Blue or green', 'Red', 'Red or green'],
  ['two texts begun at once', '', 'Milk', 'Eggs', 'Eggs Milk'],
  ['a text begun behind a whole sentence', '', 'Milk', 'Eggs.', 'Eggs. Milk'],
  ['two texts of several lines', '', 'Milk\nJam', 'Eggs', 'Eggs\nMilk\nJam'],
  ['lines far from each other', 'a\nb\nc\nd', 'A\nb\nc\nD', 'a\nb\nnew\nc\nd', 'A\nb\nnew\nc\nD'],
  ['a line that goes, and words elsewhere', 'a b\nc d\ne f', 'a b\ne f', 'a b\nc d\ne f g', 'a b\ne f g'],
  ['a word that goes, and is written on', 'say y', 'say', 'say yes', 'say yes'],
  ['a text in a script without gaps', '私は学生です', '私は先生です', '私は学生でした', '私は先生でした'],
  [
    'a text that was written anew',
    'one two three',
    'uno dos tres',
    'eins zwei drei',
    'eins zwei drei uno dos tres',
  ],
])('what two people write at once stays: %s', (_, before, own, now, joined) => {
  expect(mergeTexts(now, before, own)).toBe(joined)
  // The answer may be lost: then the change is made once more.
  expect(mergeTexts(joined, before, own)).toBe(joined)
})
