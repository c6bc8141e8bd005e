import { findTextChange } from '@/lib/findTextChange'
import { isEqual } from '@/workspace/records/rows'
import { blockText, isVoidBlock, type Block, type Note } from '../model'
import type { Caret } from './blocks/blockEdits'

/** Stands for the title where the id of a block is expected. */
export const TITLE = 'title'

/** The first entry that differs, before and after; null if entries were added or deleted. */
function changedEntry<Entry>(before: readonly Entry[], after: readonly Entry[]): [Entry, Entry] | null {
  const at = after.findIndex((entry, index) => entry !== before[index])
  const [from, to] = [before[at], after[at]]
  return from && to && before.length === after.length ? [from, to] : null
}

/** Whether an edit has done more than change the content of a block, such as adding one or changing its type. */
export function reshapes(before: Note, after: Note): boolean {
  if (before.sheets === after.sheets) return false
  const sheets = changedEntry(before.sheets, after.sheets)
  const [from, to] = (sheets && changedEntry(sheets[0].blocks, sheets[1].blocks)) ?? []
  return from?.type !== to?.type || !to
}

function caretIn(before: readonly Block[], after: readonly Block[]): Caret | undefined {
  const known = new Map(before.map((block) => [block.id, block]))
  const changed = after.findLast((block) => !isEqual(block, known.get(block.id)))
  if (!changed) {
    const left = new Set(after.map(({ id }) => id))
    const deletedAt = before.findIndex(({ id }) => !left.has(id))
    const above = deletedAt < 0 ? undefined : after[Math.max(deletedAt - 1, 0)]
    return above && { id: above.id, at: 'end' }
  }
  const old = known.get(changed.id)
  // In a table, the caret stays in its cell.
  if (old?.type === 'table' && changed.type === 'table') return undefined
  if (!old || isVoidBlock(changed)) return { id: changed.id, at: 0 }
  if (isVoidBlock(old)) return { id: changed.id, at: 'end' }
  const { start, text } = findTextChange(blockText(old), changed.text)
  return { id: changed.id, at: before.length === after.length ? start + text.length : start }
}

/** The sheet that has changed, and where to put the caret. */
export function changedPlace(before: Note, after: Note): { sheetId?: string; caret?: Caret | undefined } {
  if (before.title !== after.title) return { caret: { id: TITLE, at: 'end' } }
  const known = new Map(before.sheets.map((sheet) => [sheet.id, sheet]))
  const sheet = after.sheets.find((each) => !isEqual(each, known.get(each.id)))
  if (!sheet) return {}
  const old = known.get(sheet.id)
  return { sheetId: sheet.id, caret: old && caretIn(old.blocks, sheet.blocks) }
}
