import { changeOf } from '@/lib/textChange'
import type { Autosave } from '@/workspace/records/autosave'
import { carryRow, type WrittenFields } from '@/workspace/records/change'
import { same } from '@/workspace/records/rows'
import { blockText, isVoidBlock, type Block, type Note } from '../model'
import type { Caret } from './blocks/blockEdits'

/** What can be taken back: the words of a note, and how they are laid out. */
type Words = Pick<Note, 'title' | 'sheets'>
const WRITTEN: WrittenFields<Words> = new Map([
  ['title', 'value'],
  ['sheets', 'value'],
])

/** Names the title where other texts have the id of their block. */
export const TITLE = 'title'

/** Letters typed or taken away in one text, from one place to another. */
interface Run {
  id: string
  grows: boolean
  from: number
  to: number
}

interface Step {
  before: Words
  after: Words
  run: Run | null
  /** The word of an input method that it belongs to; 0 without one. */
  word: number
  time: number
}

/** What a step has changed. */
export interface Place {
  sheetId?: string | undefined
  caret?: Caret | undefined
}

const LIMIT = 500
/** After so many ms without a key, the next ones are a step of their own. */
const PAUSE = 1000

/** The only entry that differs, before and after. */
function changedEntry<Entry>(before: readonly Entry[], after: readonly Entry[]): [Entry, Entry] | null {
  const at = after.findIndex((entry, place) => entry !== before[place])
  const [from, to] = [before[at], after[at]]
  return from && to && before.length === after.length ? [from, to] : null
}

function runOf(before: Words, after: Words): Run | null {
  const sheets = changedEntry(before.sheets, after.sheets)
  const blocks = sheets && changedEntry(sheets[0].blocks, sheets[1].blocks)
  const isTyped = blocks ? blocks[0].type === blocks[1].type : before.sheets === after.sheets
  if (!isTyped) return null
  const [from, to] = blocks ? [blockText(blocks[0]), blockText(blocks[1])] : [before.title, after.title]
  const { start, end, text } = changeOf(from, to)
  const grows = text !== ''
  if (grows === end > start) return null
  return { id: blocks?.[1].id ?? TITLE, grows, from: start, to: grows ? start + text.length : end }
}

function goesOn(last: Run, next: Run): boolean {
  if (last.id !== next.id || last.grows !== next.grows) return false
  return next.grows ? next.from === last.to : next.to === last.from || next.from === last.from
}

function isPartOf(last: Step, next: Step): boolean {
  if (last.after.title !== next.before.title || last.after.sheets !== next.before.sheets) return false
  if (next.word > 0) return next.word === last.word
  return last.run !== null && next.run !== null && goesOn(last.run, next.run) && next.time - last.time < PAUSE
}

function caretIn(before: readonly Block[], after: readonly Block[]): Caret | undefined {
  const known = new Map(before.map((block) => [block.id, block]))
  const changed = after.findLast((block) => !same(block, known.get(block.id)))
  if (!changed) {
    const left = new Set(after.map(({ id }) => id))
    const gone = before.findIndex(({ id }) => !left.has(id))
    const above = gone < 0 ? undefined : after[Math.max(gone - 1, 0)]
    return above && { id: above.id, at: 'end' }
  }
  const old = known.get(changed.id)
  if (!old || (isVoidBlock(changed) && old.type !== changed.type)) return { id: changed.id, at: 0 }
  // Who writes in a table stays in that cell.
  if (isVoidBlock(changed)) return undefined
  const { start, text } = changeOf(blockText(old), changed.text)
  return { id: changed.id, at: before.length === after.length ? start + text.length : start }
}

function placeOf(before: Words, after: Words): Place {
  if (before.title !== after.title) return { caret: { id: TITLE, at: 'end' } }
  const known = new Map(before.sheets.map((sheet) => [sheet.id, sheet]))
  const sheet = after.sheets.find((each) => !same(each, known.get(each.id)))
  const old = sheet && known.get(sheet.id)
  return { sheetId: sheet?.id, caret: old && caretIn(old.blocks, sheet.blocks) }
}

interface NoteHistory {
  /** The draft, from which it hears of all that is written. */
  draft: Autosave<Note>
  /** Whether an input method is at work on a word, which is taken back as a whole. */
  compose: (composing: boolean) => void
  undo: () => Place | null
  redo: () => Place | null
}

/**
 * Takes back what was written in a note and makes it again. The history of its fields would not do: that knows of no
 * blocks, and mixes up the letters of a text that anything but the keyboard has changed.
 */
export function createNoteHistory(draft: Autosave<Note>): NoteHistory {
  let done: Step[] = []
  let undone: Step[] = []
  let words = 0
  let composing = false

  function record(before: Words, after: Words) {
    const next = { before, after, run: runOf(before, after), word: composing ? words : 0, time: Date.now() }
    const last = undone.length === 0 ? done.at(-1) : undefined
    if (last && isPartOf(last, next)) done.splice(-1, 1, { ...next, before: last.before })
    else done = [...done.slice(1 - LIMIT), next]
    undone = []
  }

  /** A step of which somebody else's writing has left nothing is passed over. */
  function turn(from: Step[], to: Step[], sides: (step: Step) => [Words, Words]): Place | null {
    for (let step = from.pop(); step; step = from.pop()) {
      const now = draft.row()
      const patch = now && carryRow<Words>(now, ...sides(step), WRITTEN)
      if (!patch || Object.keys(patch).length === 0) continue
      to.push(step)
      draft.edit(patch)
      return placeOf(now, { ...now, ...patch })
    }
    return null
  }

  return {
    draft: {
      ...draft,
      edit(patch) {
        const before = draft.row()
        draft.edit(patch)
        const after = draft.row()
        if (!before || !after) return
        if (before.title !== after.title || before.sheets !== after.sheets) record(before, after)
      },
    },
    compose(now) {
      composing = now
      if (now) words += 1
    },
    undo: () => turn(done, undone, ({ before, after }) => [after, before]),
    redo: () => turn(undone, done, ({ before, after }) => [before, after]),
  }
}
