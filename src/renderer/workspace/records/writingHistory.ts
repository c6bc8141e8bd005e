import { changeOf } from '@/lib/textChange'
import type { Autosave } from './autosave'
import { carryRow, type WrittenFields } from './change'
import type { RecordRow } from './types'

/** A text that was written in, with the id by which it is known among the others. */
export interface WrittenText {
  id: string
  before: string
  after: string
}

export interface WritingHistoryOptions<Row> {
  /** The fields that hold what is written. */
  fields: readonly (keyof Row)[]
  /** The only text that a change is about, or null when it is about anything else. */
  textOf: (before: Row, after: Row) => WrittenText | null
}

/** Letters typed or taken away in one text, from one place to another. */
interface Run {
  id: string
  grows: boolean
  from: number
  to: number
}

interface Turn<Row> {
  before: Row
  after: Row
}

interface Step<Row> extends Turn<Row> {
  run: Run | null
  /** The word of an input method that it belongs to; 0 without one. */
  word: number
  time: number
}

const LIMIT = 500
/** After so many ms without a key, the next ones are a step of their own. */
const PAUSE = 1000

function runOf(written: WrittenText | null): Run | null {
  if (!written) return null
  const { id, before, after } = written
  const { start, end, text } = changeOf(before, after)
  const grows = text !== ''
  if (grows === end > start) return null
  return { id, grows, from: start, to: grows ? start + text.length : end }
}

function goesOn(last: Run | null, next: Run | null): boolean {
  if (!last || !next || last.id !== next.id || last.grows !== next.grows) return false
  return next.grows ? next.from === last.to : next.to === last.from || next.from === last.from
}

interface WritingHistory<Row> {
  /** The draft, from which it hears of all that is written. */
  draft: Autosave<Row>
  /** Whether an input method is at work on a word, which is taken back as a whole. */
  compose: (composing: boolean) => void
  /** Both answer the row before and after the step, or null when there is none. */
  undo: () => Turn<Row> | null
  redo: () => Turn<Row> | null
}

/**
 * Takes back what was written in a draft and makes it again. The history of its fields would not do: that knows of one
 * text only, and mixes up its letters once anything but the keyboard has changed it.
 */
export function createWritingHistory<Row extends RecordRow>(
  draft: Autosave<Row>,
  { fields, textOf }: WritingHistoryOptions<Row>,
): WritingHistory<Row> {
  const written: WrittenFields<Row> = new Map(fields.map((field) => [field, 'value']))
  const isSame = (a: Row, b: Row) => fields.every((field) => a[field] === b[field])
  let done: Step<Row>[] = []
  let undone: Step<Row>[] = []
  let words = 0
  let composing = false

  function isPartOf(last: Step<Row>, next: Step<Row>): boolean {
    if (!isSame(last.after, next.before)) return false
    if (next.word > 0) return next.word === last.word
    return goesOn(last.run, next.run) && next.time - last.time < PAUSE
  }

  function record(before: Row, after: Row) {
    const run = runOf(textOf(before, after))
    const next = { before, after, run, word: composing ? words : 0, time: Date.now() }
    const last = undone.length === 0 ? done.at(-1) : undefined
    if (last && isPartOf(last, next)) done.splice(-1, 1, { ...next, before: last.before })
    else done = [...done.slice(1 - LIMIT), next]
    undone = []
  }

  /** A step of which somebody else's writing has left nothing is passed over. */
  function turn(from: Step<Row>[], to: Step<Row>[], sides: (step: Step<Row>) => Turn<Row>): Turn<Row> | null {
    for (let step = from.pop(); step; step = from.pop()) {
      const now = draft.row()
      const { before, after } = sides(step)
      const patch = now && carryRow(now, before, after, written)
      if (!patch || Object.keys(patch).length === 0) continue
      to.push(step)
      draft.edit(patch)
      return { before: now, after: { ...now, ...patch } }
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
        if (before && after && !isSame(before, after)) record(before, after)
      },
    },
    compose(now) {
      composing = now
      if (now) words += 1
    },
    undo: () => turn(done, undone, ({ before, after }) => ({ before: after, after: before })),
    redo: () => turn(undone, done, (step) => step),
  }
}
