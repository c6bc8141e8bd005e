import type { Autosave } from './types'
import type { WrittenFields } from '../records/fieldKinds'
import { mergeRow } from '../records/merge/mergeRow'
import { CONFLICT_POLICY } from '../records/sending/conflictPolicy'
import type { RecordRow } from '../records/types'
import { hasNewWords } from './newWords'

export type TextField = HTMLInputElement | HTMLTextAreaElement

/** The position of the caret, or the selected text. */
interface Caret {
  field: TextField
  start: number
  end: number
}

/** What the browser has done to the text of a field. `type` is the `inputType` of its event, such as "insertText". */
interface Input {
  type: string
  field: TextField
}

export interface WritingHistoryOptions<Row> {
  /** The fields of the row that undo and redo change. */
  fields: WrittenFields<Row>
  /** Whether an edit has done more than change letters, such as start a list. Such an edit is a step of its own. */
  reshapes?: (before: Row, after: Row) => boolean
}

interface Change<Row> {
  before: Row
  after: Row
}

/** What undo or redo has changed, and where to put the caret, if that is known. */
interface StepResult<Row> extends Change<Row> {
  caret: Caret | undefined
}

interface Step<Row> extends Change<Row> {
  /** Undefined if the change was not typed into a field. */
  type?: string | undefined
  from?: Caret | undefined
  to?: Caret | undefined
  /** The composition of an input method that the change belongs to; 0 if there is none. */
  composition: number
  time: number
}

const LIMIT = 500
/** After a pause of this many milliseconds, typing begins a new step. */
const NEW_GROUP_DELAY = 1000

/** Inputs of these types form one step when they follow each other. */
const KEYS = new Set(['insertText', 'deleteContentBackward', 'deleteContentForward'])

const caretOf = (field: TextField): Caret => ({
  field,
  start: field.selectionStart ?? 0,
  end: field.selectionEnd ?? 0,
})

const isSameCaret = (a: Caret | undefined, b: Caret | undefined) =>
  a?.field === b?.field && a?.start === b?.start && a?.end === b?.end

interface WritingHistory<Row> {
  /** The draft to edit: only changes that are made through this object can be undone. */
  draft: Autosave<Row>
  /** Call this when a composition of an input method begins or ends. Its text is undone as a whole. */
  setComposing: (composing: boolean) => void
  /** Remembers the caret of a field, just before the browser changes the text. */
  rememberCaret: (field: TextField) => void
  /** Sets the input that the next changes come from; without an argument, they no longer come from one. */
  setInput: (input?: Input) => void
  /** `undo` and `redo` return null if there was nothing to change. */
  undo: () => StepResult<Row> | null
  redo: () => StepResult<Row> | null
}

/**
 * Undo and redo for the text of a draft. The browser's own undo does not work here: it knows only single fields, and
 * garbles their text once a script has changed it.
 */
export function createWritingHistory<Row extends RecordRow>(
  draft: Autosave<Row>,
  { fields, reshapes }: WritingHistoryOptions<Row>,
): WritingHistory<Row> {
  const names = Object.keys(fields) as (keyof Row)[]
  const isSame = (a: Row, b: Row) => names.every((field) => a[field] === b[field])
  let done: Step<Row>[] = []
  let undone: Step<Row>[] = []
  let compositionCount = 0
  let composing = false
  let input: Input | undefined
  const carets = new WeakMap<TextField, Caret>()

  function isPartOf(last: Step<Row>, next: Step<Row>): boolean {
    if (!isSame(last.after, next.before)) return false
    if (next.composition > 0) return next.composition === last.composition
    // Dragging a text deletes it in one place and inserts it in another. Both are one step.
    if (next.type === 'insertFromDrop') return last.type === 'deleteByDrag'
    const continues = next.type === last.type && KEYS.has(next.type ?? '') && isSameCaret(last.to, next.from)
    return continues && next.time - last.time < NEW_GROUP_DELAY
  }

  function record(before: Row, after: Row) {
    const next: Step<Row> = { before, after, composition: composing ? compositionCount : 0, time: Date.now() }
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

  /**
   * Reverts the last step of `from`. Skips steps of which others have left nothing, and those that would delete text of
   * others.
   */
  function applyStep(
    from: Step<Row>[],
    to: Step<Row>[],
    sides: (step: Step<Row>) => StepResult<Row>,
  ): StepResult<Row> | null {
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
    setComposing(now) {
      composing = now
      if (now) compositionCount += 1
    },
    rememberCaret: (field) => carets.set(field, caretOf(field)),
    setInput: (next) => (input = next),
    undo: () =>
      applyStep(done, undone, ({ before, after, from }) => ({ before: after, after: before, caret: from })),
    redo: () => applyStep(undone, done, ({ before, after, to }) => ({ before, after, caret: to })),
  }
}
