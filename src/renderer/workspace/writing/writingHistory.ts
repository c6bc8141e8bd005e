import type { Autosave } from './types'
import type { WrittenFields } from '../records/fieldKinds'
import { mergeRow } from '../records/merge/mergeRow'
import { CONFLICT_POLICY } from '../records/sending/conflictPolicy'
import type { RecordRow } from '../records/types'
import { hasNewWords } from './newWords'

export type TextField = HTMLInputElement | HTMLTextAreaElement

/** Where the caret stands, or what is selected. */
interface Caret {
  field: TextField
  start: number
  end: number
}

/** What the browser has done to the text of a field, by its own name, such as "insertText". */
interface Input {
  type: string
  field: TextField
}

export interface WritingHistoryOptions<Row> {
  /** The fields that hold what is written. */
  fields: WrittenFields<Row>
  /** Whether a key has done more than write letters, such as make a list. That is a step of its own. */
  reshapes?: (before: Row, after: Row) => boolean
}

interface Turn<Row> {
  before: Row
  after: Row
}

/** What a step has changed, and where the caret stood then, if that is known. */
interface Taken<Row> extends Turn<Row> {
  caret: Caret | undefined
}

interface Step<Row> extends Turn<Row> {
  /** Nothing where it was not typed into a field. */
  type?: string | undefined
  from?: Caret | undefined
  to?: Caret | undefined
  /** The word of an input method that it belongs to; 0 without one. */
  word: number
  time: number
}

const LIMIT = 500
/** After so many ms without a key, the next ones are a step of their own. */
const NEW_GROUP_DELAY = 1000

/** Keys that are one step when they follow each other. */
const KEYS = new Set(['insertText', 'deleteContentBackward', 'deleteContentForward'])

const caretOf = (field: TextField): Caret => ({
  field,
  start: field.selectionStart ?? 0,
  end: field.selectionEnd ?? 0,
})

const isSameCaret = (a: Caret | undefined, b: Caret | undefined) =>
  a?.field === b?.field && a?.start === b?.start && a?.end === b?.end

interface WritingHistory<Row> {
  /** The draft, from which it hears of all that is written. */
  draft: Autosave<Row>
  /** Whether an input method is at work on a word, which is taken back as a whole. */
  compose: (composing: boolean) => void
  /** The browser is about to change the text of a field. */
  expect: (field: TextField) => void
  /** What is written from now on comes from there; nothing when it no longer does. */
  hear: (input?: Input) => void
  /** Both answer null when there is no step. */
  undo: () => Taken<Row> | null
  redo: () => Taken<Row> | null
}

/**
 * Takes back what was written in a draft and makes it again. The history of its fields would not do: that knows of one
 * text only, and mixes up its letters once anything but the keyboard has changed it.
 */
export function createWritingHistory<Row extends RecordRow>(
  draft: Autosave<Row>,
  { fields, reshapes }: WritingHistoryOptions<Row>,
): WritingHistory<Row> {
  const names = Object.keys(fields) as (keyof Row)[]
  const isSame = (a: Row, b: Row) => names.every((field) => a[field] === b[field])
  let done: Step<Row>[] = []
  let undone: Step<Row>[] = []
  let words = 0
  let composing = false
  let input: Input | undefined
  const carets = new WeakMap<TextField, Caret>()

  function isPartOf(last: Step<Row>, next: Step<Row>): boolean {
    if (!isSame(last.after, next.before)) return false
    if (next.word > 0) return next.word === last.word
    // Words that are dragged leave one place and come to the other.
    if (next.type === 'insertFromDrop') return last.type === 'deleteByDrag'
    const goesOn = next.type === last.type && KEYS.has(next.type ?? '') && isSameCaret(last.to, next.from)
    return goesOn && next.time - last.time < NEW_GROUP_DELAY
  }

  function record(before: Row, after: Row) {
    const next: Step<Row> = { before, after, word: composing ? words : 0, time: Date.now() }
    if (input) {
      next.type = reshapes?.(before, after) ? undefined : input.type
      next.from = carets.get(input.field)
      next.to = caretOf(input.field)
    }
    const last = undone.length === 0 ? done.at(-1) : undefined
    if (last && isPartOf(last, next)) done.splice(-1, 1, { ...next, before: last.before, from: last.from })
    else done = [...done.slice(1 - LIMIT), next]
    undone = []
  }

  /** A step is passed over when somebody else's writing has left nothing of it, or would go with it. */
  function turn(
    from: Step<Row>[],
    to: Step<Row>[],
    sides: (step: Step<Row>) => Taken<Row>,
  ): Taken<Row> | null {
    for (let step = from.pop(); step; step = from.pop()) {
      const now = draft.row()
      const { before, after, caret } = sides(step)
      const patch = now && mergeRow(now, before, after, fields, CONFLICT_POLICY.undone)
      if (!patch || Object.keys(patch).length === 0) continue
      const next = { ...now, ...patch }
      if (hasNewWords([before, next], now)) continue
      to.push(step)
      draft.edit(patch)
      return { before: now, after: next, caret }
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
    expect: (field) => carets.set(field, caretOf(field)),
    hear: (next) => (input = next),
    undo: () =>
      turn(done, undone, ({ before, after, from }) => ({ before: after, after: before, caret: from })),
    redo: () => turn(undone, done, ({ before, after, to }) => ({ before, after, caret: to })),
  }
}
