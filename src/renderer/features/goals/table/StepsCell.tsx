/*
 * Shows the done and total steps of a goal as a button, such as 2/5, which folds or unfolds the
 * step lines of its row through the row's context.
 */
import { use } from 'react'
import { Empty, RowContext } from '@/components/table/cells/cells'
import { stepsDone, type GoalStep } from '../model'

/** Shows how many steps are done. A click shows or hides them. */
export function StepsCell({ steps }: { steps: readonly GoalStep[] }) {
  // There is nothing to unfold outside a row with lines or for a goal without steps, so the cell
  // is then shown as empty and not as 0/0.
  const lines = use(RowContext)?.lines
  if (!lines || steps.length === 0) return <Empty />
  return (
    <button
      type="button"
      aria-expanded={lines.unfolded}
      title={lines.unfolded ? 'Hide the steps' : 'Show the steps'}
      onClick={(event) => {
        // Keeps the click from also reaching the click handlers of the elements around the cell.
        event.stopPropagation()
        lines.onToggle()
      }}
      className="rounded-menu px-2 py-1 font-display text-small tabular-nums focus-ring transition-colors hover:bg-fill-3"
    >
      {stepsDone(steps)}/{steps.length}
    </button>
  )
}
