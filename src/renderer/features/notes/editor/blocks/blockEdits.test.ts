import { expect, test } from 'vitest'
import { emptyBlock, isVoidBlock, type Block, type BlockTypeId } from '../../model'
import {
  duplicateBlock,
  joinBack,
  moveBlock,
  orderBlocks,
  removeBlock,
  runCommand,
  splitBlock,
  turnInto,
  type Edit,
} from './blockEdits'
import { blockCommand } from './commands'

const MARKS: Record<string, BlockTypeId> = {
  '': 'text',
  '#': 'heading',
  '-': 'bullet',
  '1': 'numbered',
  x: 'todo',
  '=': 'table',
}

/** "abc/-def/=" are a text, an item of a list and a table; their ids count from a. */
const read = (text: string): Block[] =>
  text.split('/').map((part, at) => {
    const mark = /^[#\-1x=]/.exec(part)?.[0] ?? ''
    const block = emptyBlock(MARKS[mark] ?? 'text', { id: String.fromCharCode(97 + at) })
    return isVoidBlock(block) ? block : { ...block, text: part.slice(mark.length) }
  })

/** The same, with the caret. */
function write({ blocks, caret }: Edit): string {
  const markOf = (type: BlockTypeId) => Object.entries(MARKS).find(([, each]) => each === type)?.[0] ?? '?'
  return blocks
    .map(({ id, type, text }) => {
      const at = caret?.id === id ? (caret.at === 'end' ? text.length : caret.at) : null
      return markOf(type) + (at === null ? text : `${text.slice(0, at)}|${text.slice(at)}`)
    })
    .join('/')
}

type Case = [what: string, before: string, edit: (blocks: Block[]) => Edit | null, after: string | null]

test.each<Case>([
  ['Enter splits a text', 'abcdef', (b) => splitBlock(b, 'a', 3), 'abc/|def'],
  ['goes on in plain text after a heading', '#ab', (b) => splitBlock(b, 'a', 2), '#ab/|'],
  ['goes on with the list', '-ab/c', (b) => splitBlock(b, 'a', 1), '-a/-|b/c'],
  ['ends a list in an empty item, with its blanks', '-a/x  ', (b) => splitBlock(b, 'b', 0), '-a/  |'],
  ['Backspace first makes a plain text', 'a/#Plan', (b) => joinBack(b, 'b'), 'a/Plan|'],
  ['then joins the text above, which keeps its kind', '-abc/def', (b) => joinBack(b, 'b'), '-abc|def'],
  ['does nothing in the first block', 'abc', (b) => joinBack(b, 'a'), null],
  ['takes no text into a table', '=/abc', (b) => joinBack(b, 'b'), null],
  ['takes an empty block from below a table', 'a/=//b', (b) => joinBack(b, 'c'), 'a/=/|b'],
  ['and finds a text for the caret', 'ab/=/', (b) => joinBack(b, 'c'), 'ab|/='],
  ['the only block is emptied', '-abc', (b) => removeBlock(b, 'a'), '|'],
  ['the first one leaves the caret to the next', 'a/bc', (b) => removeBlock(b, 'a'), 'bc|'],
  ['any other one to that above', 'ab/c/d', (b) => removeBlock(b, 'b'), 'ab|/d'],
  ['a copy follows its block', 'ab/c', (b) => duplicateBlock(b, 'a'), 'ab/|ab/c'],
  ['a block moves down', 'a/b/c', (b) => moveBlock(b, 'a', 1), 'b/a/c'],
  ['but not out of the sheet', 'a/b', (b) => moveBlock(b, 'a', -1), 'a/b'],
  ['what came during a drag stays with its neighbour', 'a/b/c', (b) => orderBlocks(b, ['c', 'a']), 'c/a/b'],
  ['an empty text turns into a table', 'a/', (b) => turnInto(b, 'b', 'table'), 'a/='],
  ['a written one stays above it', 'a/b', (b) => turnInto(b, 'a', 'table'), 'a/=/b'],
  ['a gone block changes nothing', 'a', (b) => turnInto(b, 'z', 'table'), 'a'],
  ['a command turns an empty text', ' ', (b) => runCommand(b, 'a', blockCommand('bullet')), '-|'],
  ['or the text that names it', 'ul', (b) => runCommand(b, 'a', blockCommand('bullet'), true), '-|'],
  ['and follows any other block', 'a/b', (b) => runCommand(b, 'a', blockCommand('h1')), 'a/#|/b'],
])('%s', (_, before, edit, after) => {
  const made = edit(read(before))
  expect(made && write(made)).toBe(after)
})

test('two tables never share their rows', () => {
  const [first, second] = duplicateBlock(read('='), 'a').blocks
  expect(second?.rows).toEqual(first?.rows)
  expect(second?.rows?.[0]).not.toBe(first?.rows?.[0])
})

test('what a table said is there when it turns into a text', () => {
  const table = emptyBlock('table', {
    rows: [
      ['Day', 'Stop'],
      ['1', 'Oslo'],
    ],
  })
  expect(turnInto([table], table.id, 'text').blocks[0]?.text).toBe('Day Stop 1 Oslo')
})

test('a new checkbox is not ticked', () => {
  const done = emptyBlock('todo', { text: 'ab', done: true })
  expect(splitBlock([done], done.id, 2).blocks.map((block) => block.done)).toEqual([true, false])
})
