import {
  blockText,
  convertBlock,
  emptyBlock,
  freshId,
  isVoidBlock,
  type Block,
  type BlockTypeId,
} from '../../model'
import type { BlockCommand } from './commands'

/**
 * Where to put the caret: an offset in the text of a block. For a block without text, its first control gets the focus.
 */
export interface Caret {
  id: string
  at: number | 'end'
}

/** The blocks of a sheet after an edit. */
export interface Edit {
  blocks: readonly Block[]
  caret?: Caret | undefined
}

type Blocks = readonly Block[]

const LISTS: readonly BlockTypeId[] = ['bullet', 'numbered', 'todo']

const caretIn = (block: Block | undefined, at: Caret['at']): Caret | undefined =>
  block && !isVoidBlock(block) ? { id: block.id, at } : undefined

const indexOf = (blocks: Blocks, id: string) => blocks.findIndex((block) => block.id === id)

export function patchBlock(blocks: Blocks, id: string, fields: Partial<Block>): Edit {
  return { blocks: blocks.map((block) => (block.id === id ? { ...block, ...fields } : block)) }
}

function insertAfter(blocks: Blocks, id: string, block: Block): Edit {
  return { blocks: blocks.toSpliced(indexOf(blocks, id) + 1, 0, block), caret: caretIn(block, 0) }
}

/** Puts the caret into a new block or, after adding a divider, into the text below it. */
function withCaretIn(blocks: Blocks, { id, type }: Block): Edit {
  if (type !== 'divider') return { blocks, caret: { id, at: 'end' } }
  const below = blocks[indexOf(blocks, id) + 1]
  return below ? { blocks, caret: caretIn(below, 0) } : appendText(blocks)
}

export function appendText(blocks: Blocks): Edit {
  const block = emptyBlock()
  return { blocks: [...blocks, block], caret: caretIn(block, 0) }
}

/**
 * Changes the type of a block without losing its text: if the new type has none, a new block is added below instead.
 * The content of a table or link becomes plain text.
 */
export function turnInto(blocks: Blocks, id: string, type: BlockTypeId): Edit {
  const at = indexOf(blocks, id)
  const old = blocks[at]
  if (!old) return { blocks }
  const words = blockText(old).trim()
  const block = convertBlock({ ...old, text: old.text || words }, type)
  if (isVoidBlock(block) && words) return insertAfter(blocks, id, emptyBlock(type))
  return { blocks: blocks.with(at, block), caret: caretIn(block, 'end') }
}

/** Enter: moves the text behind the caret into a new block. In an empty list item, ends the list instead. */
export function splitBlock(blocks: Blocks, id: string, at: number): Edit {
  const block = blocks[indexOf(blocks, id)]
  if (!block) return { blocks }
  const isItem = LISTS.includes(block.type)
  if (isItem && !block.text.trim()) return turnInto(blocks, id, 'text')
  const rest = emptyBlock(isItem ? block.type : 'text', { text: block.text.slice(at) })
  return insertAfter(patchBlock(blocks, id, { text: block.text.slice(0, at) }).blocks, id, rest)
}

/** Backspace at the start of a block. Returns null if it has no effect. */
export function joinWithPrevious(blocks: Blocks, id: string): Edit | null {
  const at = indexOf(blocks, id)
  const block = blocks[at]
  if (!block) return null
  if (block.type !== 'text') return turnInto(blocks, id, 'text')
  const above = blocks[at - 1]
  if (!above) return null
  if (isVoidBlock(above)) return block.text ? null : removeBlock(blocks, id)
  return {
    blocks: blocks.with(at - 1, { ...above, text: above.text + block.text }).toSpliced(at, 1),
    caret: { id: above.id, at: above.text.length },
  }
}

/** Deletes a block. The caret moves to the end of the text above or, if there is none, to the nearest other text. */
export function removeBlock(blocks: Blocks, id: string): Edit {
  const at = indexOf(blocks, id)
  if (at < 0) return { blocks }
  if (blocks.length === 1) return appendText([])
  const above = blocks[at - 1]
  const below = blocks[at + 1]
  return {
    blocks: blocks.toSpliced(at, 1),
    caret:
      caretIn(above, 'end') ??
      caretIn(below, above ? 0 : 'end') ??
      caretIn(
        blocks.slice(0, at).findLast((block) => !isVoidBlock(block)),
        'end',
      ),
  }
}

/** A deep copy with a new id. */
export const copyOf = (block: Block): Block => ({ ...structuredClone(block), id: freshId('b') })

export function duplicateBlock(blocks: Blocks, id: string): Edit {
  const block = blocks[indexOf(blocks, id)]
  return block ? insertAfter(blocks, id, copyOf(block)) : { blocks }
}

export function moveBlock(blocks: Blocks, id: string, by: -1 | 1): Edit {
  const at = indexOf(blocks, id)
  const block = blocks[at]
  if (!block || !blocks[at + by]) return { blocks }
  return { blocks: blocks.toSpliced(at, 1).toSpliced(at + by, 0, block) }
}

/**
 * Sorts the blocks in the order of `ids`. Blocks that are missing there, added during a drag, stay behind the block
 * above them.
 */
export function orderBlocks(blocks: Blocks, ids: readonly string[]): Edit {
  const indexes = new Map(ids.map((id, index) => [id, index]))
  let last = -1
  const placed = blocks.map((block) => ({ block, index: (last = indexes.get(block.id) ?? last) }))
  return { blocks: placed.sort((a, b) => a.index - b.index).map(({ block }) => block) }
}

/**
 * Replaces an empty text with the block of a command; below any other block, adds it. With `typed`, the text is the
 * command itself and is replaced as well.
 */
export function runCommand(
  blocks: Blocks,
  id: string,
  { type, extra }: Pick<BlockCommand, 'type' | 'extra'>,
  typed = false,
): Edit {
  const at = indexOf(blocks, id)
  const old = blocks[at]
  if (!old) return { blocks }
  const isEmpty = old.type === 'text' && (typed || !old.text.trim())
  if (!isEmpty) {
    const added = emptyBlock(type, extra)
    return withCaretIn(insertAfter(blocks, id, added).blocks, added)
  }
  const block = emptyBlock(type, { ...extra, id })
  return withCaretIn(blocks.with(at, block), block)
}
