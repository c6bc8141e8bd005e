import { repeated, type Recurrence } from './repeat.ts'
import { changedRow, newRow } from './rows.ts'
import type { RowStore, StoredRow } from './store.ts'
import type { Change, Row, RowType } from './type.ts'
import { goals } from './types/goals.ts'

interface Step {
  id: string
  done: boolean
}

/** Brings the goal of a finished task forward, and makes the next task of a repeating one. */
export function finishTask(tasks: RowType, change: Change) {
  advanceGoal(change)
  if (change.after.recurrence) repeatTask(tasks, change)
}

function advanceGoal({ rows, before, after, now }: Change) {
  const goal = rows.find(goals, before.account_id, after.goal)
  if (!goal) return
  const reached = after.goal_step ? tickedStep(rows, goal, after.goal_step) : { status: 'done' }
  rows.save(goals, goal, changedRow(goals, goal, reached, new Date(now).toISOString(), null))
}

/** As when the user ticks it: the first step begins the goal, unless its page leaves the status alone. */
function tickedStep(rows: RowStore, { page_id, row }: StoredRow, stepId: unknown) {
  const before = row.steps as Step[]
  const steps = before.map((step) => (step.id === stepId ? { ...step, done: true } : step))
  const begins = steps.some(({ done }) => done) && !before.some(({ done }) => done) && row.status !== 'done'
  return begins && rows.isOn(page_id, goals, 'autoStatus') ? { steps, status: 'in_progress' } : { steps }
}

function repeatTask(tasks: RowType, { rows, before, after, now, today }: Change) {
  // Ticked, unticked and ticked again: the next one is there already.
  if (rows.find(tasks, before.account_id, before.next_id)) return
  const due = repeated(after as Row & { recurrence: Recurrence }, today)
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
