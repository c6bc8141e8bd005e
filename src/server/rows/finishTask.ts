import { nextRepetition, type Recurrence } from './nextRepetition.ts'
import { changedRow, content, newRow } from './rows.ts'
import type { RowStore, StoredRow } from './store.ts'
import type { Change, Row, RowType, Turn } from './type.ts'
import { goals } from './types/goals.ts'

interface Step {
  id: string
  done: boolean
}

/** What finishing a task has changed in its goal. */
interface Advance {
  goal: string
  /** The id of the step that was ticked, or empty if the whole goal was finished. */
  step: string
  /** The goal's status before and after. */
  status: readonly [unknown, unknown]
  /**
   * How many times the task was finished, without those that were undone. Only the first time has changed the goal, so
   * only undoing that one changes it back.
   */
  ticks: number
}

const advanceOf = ({ advance }: StoredRow) => (advance === null ? null : (JSON.parse(advance) as Advance))

/** Updates the goal of a finished task. If the task repeats, creates its next repetition. */
export function finishTask(tasks: RowType, change: Change) {
  advanceGoal(change)
  if (change.after.recurrence) repeatTask(tasks, change)
}

function advanceGoal({ rows, before, after, now }: Change) {
  const previous = advanceOf(before)
  const isActive = previous && previous.ticks > 0
  rows.setAdvance(before.id, isActive ? { ...previous, ticks: previous.ticks + 1 } : null)

  const goal = rows.findMoved(goals, before.account_id, after.goal)
  if (goal?.deleted_at !== null) return
  const patch = after.goal_step ? tickedStep(rows, goal, after.goal_step) : { status: 'done' }
  const advanced = changedRow(goals, goal, patch, new Date(now).toISOString(), null)
  if (content(goals, advanced) === content(goals, goal.row)) return
  rows.save(goals, goal, advanced)
  const status = [goal.row.status, advanced.status] as const
  rows.setAdvance(before.id, { goal: goal.id, step: String(after.goal_step), status, ticks: 1 })
}

/**
 * Undoing a tick also undoes what it changed in the goal, and redo does it again, unless somebody has changed the goal
 * since.
 */
export function undoOrRedoTick({ rows, before, after, now }: Change, turn: Turn) {
  const [wasDone, isDone] = [before.row.status === 'done', after.status === 'done']
  const isUndo = turn === 'undo'
  const advance = advanceOf(before)
  // Reopening a task does not change its goal, so undoing or redoing that must not change it either.
  if (!advance || wasDone === isDone || wasDone !== isUndo) return
  const ticks = advance.ticks + (isUndo ? -1 : 1)
  const isFirst = ticks === (isUndo ? 0 : 1)
  const isActive = !isFirst || undoOrRedoGoal({ rows, before, now }, advance, isUndo)
  rows.setAdvance(before.id, isActive ? { ...advance, ticks } : null)
}

/** Undoes or redoes the change to the goal. Returns false if there is nothing left to change. */
function undoOrRedoGoal(
  { rows, before, now }: Omit<Change, 'after' | 'today'>,
  advance: Advance,
  isUndo: boolean,
) {
  return rows.updateLinked(goals, before.account_id, advance.goal, (goal) => {
    const known = goal.row.steps as Step[]
    const steps = known.map((step) =>
      step.id === advance.step && step.done !== !isUndo ? { ...step, done: !isUndo } : step,
    )
    // Somebody has ticked or unticked the step since.
    if (advance.step && steps.every((step, index) => step === known[index])) return undefined
    const [from, to] = isUndo ? advance.status.toReversed() : advance.status
    const isBegun = advance.step !== '' && isUndo && steps.some(({ done }) => done)
    const status = goal.row.status === from && !isBegun ? to : goal.row.status
    return changedRow(goals, goal, { steps, status }, new Date(now).toISOString(), goal.done_at)
  })
}

/**
 * Does the same as the client when the user ticks a step: the first one sets the goal to "in progress", unless this is
 * turned off in the settings of the page.
 */
function tickedStep(rows: RowStore, { page_id, row }: StoredRow, stepId: unknown) {
  const before = row.steps as Step[]
  const steps = before.map((step) => (step.id === stepId ? { ...step, done: true } : step))
  const begins = steps.some(({ done }) => done) && !before.some(({ done }) => done) && row.status !== 'done'
  return begins && rows.isOn(page_id, goals, 'autoStatus') ? { steps, status: 'in_progress' } : { steps }
}

function repeatTask(tasks: RowType, { rows, before, after, now, today }: Change) {
  // The task was reopened and finished again, so its next repetition already exists.
  if (rows.find(tasks, before.account_id, before.next_id)) return
  const due = nextRepetition(after as Row & { recurrence: Recurrence }, today)
  if (!due) return
  const next = {
    ...after,
    ...due,
    status: 'todo',
    progress_fraction: null,
    subtasks: (after.subtasks as object[]).map((subtask) => ({ ...subtask, done: false })),
    calendar_page_id: null,
    calendar_event_id: null,
    created_at: undefined,
  }
  const id = rows.add(
    tasks,
    before.account_id,
    before.page_id,
    newRow(tasks, next, new Date(now).toISOString()),
  )
  rows.setNext(before.id, id)
}
