/*
 * Checks the pure block edits by writing sheets as short strings. `read` turns a string into
 * blocks, the edit runs on them, and `write` turns the result back into a string with the caret in
 * it, so a case compares two strings. Tests below the table cover what this notation cannot show:
 * cell contents, object identity and the ticked state.
 */
import { expect, test } from 'vitest'
import { emptyBlock, isVoidBlock, type Block, type BlockTypeId } from '../../model'
import {
  duplicateBlock,
  joinWithPrevious,
  moveBlock,
  orderBlocks,
  removeBlock,
  runCommand,
  splitBlock,
  turnInto,
  type Edit,
} from './blockEdits'
import { blockCommand } from './commands'

/**
 * The empty mark stands for plain text. Each type appears once, so `write` can look up the mark by
 * its type.
 */
const MARKS: Record<string, BlockTypeId> = {
  '': 'text',
  '#': 'heading',
  '-': 'bullet',
  '1': 'numbered',
  x: 'todo',
  '=': 'table',
}

/** Creates blocks: "abc/-def/=" stands for a text, a list item and a table with the ids "a", "b" and "c". */
const read = (text: string): Block[] =>
  text.split('/').map((part, at) => {
    // Only the first character counts as a mark, so a plain text in a case cannot begin with one
    // of these characters. "x  " is a checkbox whose text is two spaces.
    const mark = /^[#\-1x=]/.exec(part)?.[0] ?? ''
    // Ids follow the position: 97 is the character code of "a", so the third part gets "c". An
    // empty part counts too: "a/" gives the blocks "a" and "b", the second without text.
    const block = emptyBlock(MARKS[mark] ?? 'text', { id: String.fromCharCode(97 + at) })
    return isVoidBlock(block) ? block : { ...block, text: part.slice(mark.length) }
  })

/** The reverse of `read`, with "|" for the caret. */
function write({ blocks, caret }: Edit): string {
  // The fallback has to be `??`, since the mark of a plain text is an empty string and `||` would
  // turn it into "?". A type without a mark is written as "?".
  const markOf = (type: BlockTypeId) => Object.entries(MARKS).find(([, each]) => each === type)?.[0] ?? '?'
  return blocks
    .map(({ id, type, text }) => {
      // Null means that the caret is not in this block. It must differ from 0, which puts the bar
      // before the first character, as in "abc/|def".
      const at = caret?.id === id ? (caret.at === 'end' ? text.length : caret.at) : null
      return markOf(type) + (at === null ? text : `${text.slice(0, at)}|${text.slice(at)}`)
    })
    .join('/')
}

/**
 * A null in the last place expects the edit itself to return null, which is not the same as
 * returning the blocks unchanged.
 */
type Case = [what: string, before: string, edit: (blocks: Block[]) => Edit | null, after: string | null]

// In the drag case, "c" has index 0 and "a" has 1. "b" is missing from the order and takes the 1
// of "a" above it; the sort is stable, so the result is c, a, b. In 'ab/=/', the empty last block
// is removed, the table above takes no caret and nothing is below, so the search goes up to "ab"
// and puts the caret at its end.
test.each<Case>([
  ['Enter splits a text', 'abcdef', (b) => splitBlock(b, 'a', 3), 'abc/|def'],
  ['Enter after a heading adds a plain text', '#ab', (b) => splitBlock(b, 'a', 2), '#ab/|'],
  ['Enter in a list item adds another item', '-ab/c', (b) => splitBlock(b, 'a', 1), '-a/-|b/c'],
  ['Enter in a blank list item ends the list', '-a/x  ', (b) => splitBlock(b, 'b', 0), '-a/  |'],
  [
    'Backspace turns a heading into a plain text first',
    'a/#Plan',
    (b) => joinWithPrevious(b, 'b'),
    'a/Plan|',
  ],
  [
    'Backspace joins a text with the one above, which keeps its type',
    '-abc/def',
    (b) => joinWithPrevious(b, 'b'),
    '-abc|def',
  ],
  ['Backspace does nothing in the first block', 'abc', (b) => joinWithPrevious(b, 'a'), null],
  ['Backspace does not join a text with a table', '=/abc', (b) => joinWithPrevious(b, 'b'), null],
  ['Backspace deletes an empty block below a table', 'a/=//b', (b) => joinWithPrevious(b, 'c'), 'a/=/|b'],
  ['Backspace moves the caret to the text above a table', 'ab/=/', (b) => joinWithPrevious(b, 'c'), 'ab|/='],
  ['deleting the only block leaves an empty text', '-abc', (b) => removeBlock(b, 'a'), '|'],
  ['deleting the first block moves the caret to the next one', 'a/bc', (b) => removeBlock(b, 'a'), 'bc|'],
  [
    'deleting any other block moves the caret to the one above',
    'ab/c/d',
    (b) => removeBlock(b, 'b'),
    'ab|/d',
  ],
  ['a copy is added below its block', 'ab/c', (b) => duplicateBlock(b, 'a'), 'ab/|ab/c'],
  ['a block moves down', 'a/b/c', (b) => moveBlock(b, 'a', 1), 'b/a/c'],
  ['the first block does not move up', 'a/b', (b) => moveBlock(b, 'a', -1), 'a/b'],
  [
    'a block added during a drag stays below its neighbour',
    'a/b/c',
    (b) => orderBlocks(b, ['c', 'a']),
    'c/a/b',
  ],
  ['an empty text turns into a table', 'a/', (b) => turnInto(b, 'b', 'table'), 'a/='],
  ['a text with content stays above the new table', 'a/b', (b) => turnInto(b, 'a', 'table'), 'a/=/b'],
  ['the id of a deleted block has no effect', 'a', (b) => turnInto(b, 'z', 'table'), 'a'],
  ['a command replaces an empty text', ' ', (b) => runCommand(b, 'a', blockCommand('bullet')), '-|'],
  [
    'a typed command replaces its own text',
    'ul',
    (b) => runCommand(b, 'a', blockCommand('bullet'), true),
    '-|',
  ],
  [
    'a command adds a block below any other one',
    'a/b',
    (b) => runCommand(b, 'a', blockCommand('h1')),
    'a/#|/b',
  ],
])('%s', (_, before, edit, after) => {
  const result = edit(read(before))
  // Passes a null result through, so that it is compared with the expected null instead of being
  // written.
  expect(result && write(result)).toBe(after)
})

test('a duplicated table has its own copy of the rows', () => {
  const [first, second] = duplicateBlock(read('='), 'a').blocks
  // Equal content alone would also hold for a shared array. The next check requires separate row
  // arrays, which a shallow copy of the block would not give.
  expect(second?.rows).toEqual(first?.rows)
  expect(second?.rows?.[0]).not.toBe(first?.rows?.[0])
})

test('a table that is turned into a text keeps the text of its cells', () => {
  const table = emptyBlock('table', {
    rows: [
      ['Day', 'Stop'],
      ['1', 'Oslo'],
    ],
  })
  // The cells are read row by row and joined with single spaces. The new type can hold text, so
  // the table is replaced in place and the result is the first block.
  expect(turnInto([table], table.id, 'text').blocks[0]?.text).toBe('Day Stop 1 Oslo')
})

test('Enter in a ticked checkbox adds one that is not ticked', () => {
  const done = emptyBlock('todo', { text: 'ab', done: true })
  // Offset 2 is the end of "ab". The old block keeps its fields, but the new one is built from its
  // type and the remaining text alone, so the tick is not carried over.
  expect(splitBlock([done], done.id, 2).blocks.map((block) => block.done)).toEqual([true, false])
})
