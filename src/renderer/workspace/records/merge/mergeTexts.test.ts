/*
 * Checks that a text changed on two sides since a common earlier version keeps the edits of both.
 * The first test passes false for `adds`, so the text in `now` stands where both changed the same
 * place. The table leaves it at its default of true, and runs each merge a second time on its own
 * result.
 */
import { expect, test } from 'vitest'
import { mergeTexts } from './mergeTexts'

test('an undo keeps what others have written', () => {
  // Only "milk" is in all three texts; behind it, removing ", eggs" ends where ", bread" begins,
  // so both changes apply.
  expect(mergeTexts('milk, eggs, bread', 'milk, eggs', 'milk', false)).toBe('milk, bread')
  // Both sides replace the same letter of "Tom", so without `adds` the "Tim" of the undo is
  // dropped.
  expect(mergeTexts('Call Tam', 'Call Tom', 'Call Tim', false)).toBe('Call Tam')
})

// After the title, the columns are before, own, now and merged. When both add at the same place,
// those of `now` come first: "milk, bread" and "milk, eggs" give "milk, bread, eggs".
test.each([
  ['words at both ends', 'milk', 'milk, eggs', 'Buy milk', 'Buy milk, eggs'],
  ['words at the same end', 'milk', 'milk, eggs', 'milk, bread', 'milk, bread, eggs'],
  ['words that were saved when they were half typed', 'milk', 'milk, eggs', 'milk, eg', 'milk, eggs'],
  ['words that have been merged before', 'milk', 'milk, eggs', 'milk, bread, eggs', 'milk, bread, eggs'],
  ['words that somebody else has continued', '', 'Two pairs of ', 'Two pairs of socks', 'Two pairs of socks'],
  ['changes to different words', 'one two three', 'One two three', 'one two tree', 'One two tree'],
  [
    'different changes to the same letter',
    'Call Tim now',
    'Call Tom now',
    'Call Tam now',
    'Call Tam Tom now',
  ],
  ['changes to different parts of a word', 'color', 'colour', 'colors', 'colours'],
  ['words between two emoji', '😀😁', '😁', '😀 and 😁', ' and 😁'],
  ['letters that have not arrived yet', 'milks', 'milks!', 'milk', 'milks!'],
  [
    'words that have not arrived yet',
    'Lisbon in May',
    'Lisbon in May or June',
    'Lisbon',
    'Lisbon in May or June',
  ],
  ['words behind a word that was replaced', 'Blue', 'Blue or green', 'Red', 'Red or green'],
  ['two texts that were begun at once', '', 'Milk', 'Eggs', 'Eggs Milk'],
  ['a new text with a whole sentence', '', 'Milk', 'Eggs.', 'Eggs. Milk'],
  ['two texts of several lines', '', 'Milk\nJam', 'Eggs', 'Eggs\nMilk\nJam'],
  ['changes to lines far from each other', 'a\nb\nc\nd', 'A\nb\nc\nD', 'a\nb\nnew\nc\nd', 'A\nb\nnew\nc\nD'],
  ['a deleted line and new words elsewhere', 'a b\nc d\ne f', 'a b\ne f', 'a b\nc d\ne f g', 'a b\ne f g'],
  ['a word that one side deletes and the other continues', 'say y', 'say', 'say yes', 'say yes'],
  ['a text in a script without spaces', '私は学生です', '私は先生です', '私は学生でした', '私は先生でした'],
  [
    'a text that both sides have rewritten',
    'one two three',
    'uno dos tres',
    'eins zwei drei',
    'eins zwei drei uno dos tres',
  ],
])('merges %s', (_, before, own, now, merged) => {
  expect(mergeTexts(now, before, own)).toBe(merged)
  // A change may be merged once more because its response was lost.
  expect(mergeTexts(merged, before, own)).toBe(merged)
})
