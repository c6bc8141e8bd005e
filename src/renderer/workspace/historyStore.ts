/** Reverts a change, and returns a function that makes the change again. */
export type Revert = () => Revert

/** One edit of a page. The type of `change` is only known to the page. */
export interface HistoryStep {
  label: string
  change: unknown
  /** Reverts what the edit has changed besides rows. */
  revert?: Revert | undefined
  /** Successive edits with the same value form one step. */
  undoGroup?: unknown
  /** Called when the user discards a failed change of this edit. */
  onDropped?: (() => void) | undefined
  /** The edit had failed and was rolled back before it was undone, so later edits were made without it. */
  wasRolledBack?: boolean
  /** The edit was made by redo, so the steps that can still be redone depend on it. */
  isRedone?: boolean
}

export interface HistoryStatus {
  canUndo: boolean
  canRedo: boolean
  undoLabel: string | null
  redoLabel: string | null
}

export type HistoryDirection = 'undo' | 'redo'

interface StepRules {
  /**
   * Whether a step has to wait for the user's decision about one of `before`: the steps that were undone or redone
   * before it.
   */
  mustWait: (step: HistoryStep, before: readonly HistoryStep[]) => boolean
  /** Reverts a step. Returns the step that makes it again, or null if there was nothing to revert. */
  revertStep: (step: HistoryStep) => HistoryStep | null
  /** Whether `step` moves a row to another page that `other` has changed. */
  movesRowOf: (step: HistoryStep, other: HistoryStep) => boolean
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
    /** Returns the same object until something changes. */
    status(scope: string): HistoryStatus {
      const stacks = scopes.get(scope)
      if (!stacks) return NO_HISTORY
      const next = statusOf(stacks)
      if (!sameStatus(next, stacks.status)) stacks.status = next
      return stacks.status
    },

    /** Returns the last step if a new edit belongs to the same group. */
    lastOfGroup(scope: string, undoGroup: unknown): HistoryStep | undefined {
      const last = scopes.get(scope)?.undo.at(-1)
      return undoGroup !== undefined && last?.undoGroup === undoGroup ? last : undefined
    },

    record(scope: string, step: HistoryStep): void {
      const stacks = stacksOf(scope)
      if (stacks.undo.at(-1) !== step) stacks.undo.push(step)
      if (stacks.undo.length > LIMIT) stacks.undo.shift()
      stacks.redo = []
      notify(scope)
    },

    /** Removes steps from the history without reverting them. */
    forget(scope: string, isRemoved: (step: HistoryStep) => boolean): void {
      const stacks = stacksOf(scope)
      stacks.undo = stacks.undo.filter((step) => !isRemoved(step))
      stacks.redo = stacks.redo.filter((step) => !isRemoved(step))
      notify(scope)
    },

    /** Undoes or redoes the latest step. */
    step(scope: string, direction: HistoryDirection, { mustWait, revertStep, movesRowOf }: StepRules): void {
      const { undo, redo } = stacksOf(scope)
      const [from, to] = direction === 'undo' ? [undo, redo] : [redo, undo]
      const step = from.at(-1)
      if (!step || mustWait(step, to)) return
      from.pop()
      // If there was nothing to revert, the next step is not reverted instead: the user has chosen this one by its
      // label.
      const back = revertStep(step)
      // Later edits were made without the failed one, so redo makes them first. But it makes the failed one before its
      // row moves to another page.
      const first = back?.wasRolledBack ? to.findLastIndex((other) => movesRowOf(other, back)) + 1 : 0
      const index = back?.wasRolledBack
        ? to.findIndex(({ wasRolledBack }, at) => at >= first && !wasRolledBack)
        : -1
      if (back) to.splice(index < 0 ? to.length : index, 0, back)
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
