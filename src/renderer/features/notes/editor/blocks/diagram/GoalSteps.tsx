/*
 * Sums up a goal in one line and draws its steps below, or a sentence in their place if there is
 * nothing to draw.
 */
import { diagramStyle, progressOf, stepsDone, type Goal } from '@/features/goals/model'
import { StepList } from '@/features/goals/parts'
import { asPercent } from '@/lib/percent'
import { statusMeta } from '@/lib/statuses'

/** The progress of a goal and the list of its steps. */
export function GoalSteps({ goal }: { goal: Goal }) {
  const { steps } = goal
  // With one of four steps done, the last part reads "1 of 4 steps". A goal without steps has just
  // the status and the percentage.
  const summary = [
    statusMeta(goal.status).label,
    `${asPercent(progressOf(goal))}%`,
    ...(steps.length > 0 ? [`${stepsDone(steps)} of ${steps.length} steps`] : []),
  ]
  // The diagram style is tested before the number of steps, so a goal set to "none" shows no list
  // even if it has steps.
  return (
    <>
      <p>{summary.join(' · ')}</p>
      {diagramStyle(goal.diagram) === 'none' ? (
        <p className="my-1.5">This goal has no diagram — it is a standing intention rather than a route.</p>
      ) : steps.length === 0 ? (
        <p className="my-1.5">No steps yet. Add them on the goal to see them here.</p>
      ) : (
        <StepList goal={goal} className="my-2 max-w-110 text-foreground" />
      )}
      <p>Read-only — this follows the goal. Open it to change anything.</p>
    </>
  )
}
