/** Takes something back, and answers how that is taken back in its turn. */
export type Revert = () => Revert

/** One edit of a page. What it changed only the page knows to read. */
export interface HistoryStep {
  label: string
  change: unknown
  /** For what it has changed beside rows. */
  revert?: Revert | undefined
  /** Edits in a row that name the same thing here are one step. */
  undoGroup?: unknown
  /** Runs when the user has given up a change of this edit that the server refused. */
  onDropped?: (() => void) | undefined
  /** It was refused, and the rows did not show it any more: what came after it was made without it. */
  isUnmade?: boolean
  /** Redo has made it: what is left to redo was made upon it. */
  isRedone?: boolean
}

export interface HistoryStatus {
  canUndo: boolean
  canRedo: boolean
  undoLabel: string | null
  redoLabel: string | null
}

export type HistoryDirection = 'undo' | 'redo'

interface Turning {
  /** Whether a step has to wait for one of those that went the same way before. */
  waits: (step: HistoryStep, before: readonly HistoryStep[]) => boolean
  /** Answers the step of the way back, or nothing where nothing is left of it. */
  turn: (step: HistoryStep) => HistoryStep | null
  /** Whether a step that is made again has a row leave that another one has changed. */
  takesAway: (step: HistoryStep, other: HistoryStep) => boolean
}

const LIMIT = 50

export const NO_HISTORY: HistoryStatus = { canUndo: false, canRedo: false, undoLabel: null, redoLabel: null }

interface Stacks {
  undo: HistoryStep[]
  redo: HistoryStep[]
  status: HistoryStatus
}

function statusOf({ undo, redo }: Stacks): HistoryStatus {
  return {
    canUndo: undo.length > 0,
    canRedo: redo.length > 0,
    undoLabel: undo.at(-1)?.label ?? null,
    redoLabel: redo.at(-1)?.label ?? null,
  }
}

const sameStatus = (a: HistoryStatus, b: HistoryStatus) =>
  a.canUndo === b.canUndo &&
  a.canRedo === b.canRedo &&
  a.undoLabel === b.undoLabel &&
  a.redoLabel === b.redoLabel

export function createHistoryStore() {
  const scopes = new Map<string, Stacks>()
  const listeners = new Map<string, Set<() => void>>()

  const stacksOf = (scope: string): Stacks => {
    const known = scopes.get(scope)
    if (known) return known
    const fresh: Stacks = { undo: [], redo: [], status: NO_HISTORY }
    scopes.set(scope, fresh)
    return fresh
  }
  const notify = (scope: string) => {
    for (const listener of [...(listeners.get(scope) ?? [])]) listener()
  }

  return {
    /** The same object for as long as nothing changed. */
    status(scope: string): HistoryStatus {
      const stacks = scopes.get(scope)
      if (!stacks) return NO_HISTORY
      const next = statusOf(stacks)
      if (!sameStatus(next, stacks.status)) stacks.status = next
      return stacks.status
    },

    /** The step that a new edit joins, if it is a part of the same thing. */
    joined(scope: string, part: unknown): HistoryStep | undefined {
      const last = scopes.get(scope)?.undo.at(-1)
      return part !== undefined && last?.undoGroup === part ? last : undefined
    },

    record(scope: string, step: HistoryStep): void {
      const stacks = stacksOf(scope)
      if (stacks.undo.at(-1) !== step) stacks.undo.push(step)
      if (stacks.undo.length > LIMIT) stacks.undo.shift()
      stacks.redo = []
      notify(scope)
    },

    /** Drops steps as if they had never been. */
    forget(scope: string, isGone: (step: HistoryStep) => boolean): void {
      const stacks = stacksOf(scope)
      stacks.undo = stacks.undo.filter((step) => !isGone(step))
      stacks.redo = stacks.redo.filter((step) => !isGone(step))
      notify(scope)
    },

    /** Takes the newest step back. */
    step(scope: string, direction: HistoryDirection, { waits, turn, takesAway }: Turning): void {
      const { undo, redo } = stacksOf(scope)
      const [from, to] = direction === 'undo' ? [undo, redo] : [redo, undo]
      const step = from.at(-1)
      if (!step || waits(step, to)) return
      from.pop()
      // It goes alone: the user was promised this one, not the one before it.
      const back = turn(step)
      // What was made without a refused step is made again before it, as long as its row is there.
      const first = back?.isUnmade ? to.findLastIndex((other) => takesAway(other, back)) + 1 : 0
      const place = back?.isUnmade ? to.findIndex(({ isUnmade }, at) => at >= first && !isUnmade) : -1
      if (back) to.splice(place < 0 ? to.length : place, 0, back)
      notify(scope)
    },

    subscribe(scope: string, listener: () => void): () => void {
      const set = listeners.get(scope) ?? new Set()
      listeners.set(scope, set.add(listener))
      return () => {
        set.delete(listener)
        if (set.size === 0 && listeners.get(scope) === set) listeners.delete(scope)
      }
    },
  }
}

export type HistoryStore = ReturnType<typeof createHistoryStore>
