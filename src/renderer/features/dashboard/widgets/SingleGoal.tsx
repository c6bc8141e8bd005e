/*
 * Shows the status, progress and target date of one goal above its list of steps. It holds no
 * state: the goal comes from the parent, and a ticked step is handed back through `onToggle`, so
 * the progress changes when the parent passes the changed goal.
 */
import { Pill } from '@/components/ui/Pill'
import { diagramStyle, progressOf, stepsDone, type Goal, type GoalStep } from '@/features/goals/model'
import { StepList } from '@/features/goals/parts'
import { asPercent } from '@/lib/percent'
import { statusMeta } from '@/lib/statuses'
import { WidgetBody } from '../card/WidgetBody'
import { WidgetNote } from '../card/WidgetNote'
import { RowsScroller } from '../card/RowsScroller'
import { TargetDate } from './goalRows'

interface SingleGoalProps {
  goal: Goal
  today: string
  locked: boolean
  onToggle: (step: GoalStep) => void
}

/** One goal with its steps, which can be ticked here. */
export function SingleGoal({ goal, today, locked, onToggle }: SingleGoalProps) {
  const { steps } = goal
  const status = statusMeta(goal.status)
  // The diagram is tested before the steps, so a goal without a diagram gets its own note even if
  // it has steps. The count in the header depends on the steps alone and would still be shown for
  // it.
  return (
    <>
      <div className="mb-3 flex flex-wrap items-center gap-x-3 gap-y-1 text-small">
        <Pill color={status.color} className="shrink-0">
          {status.label}
        </Pill>
        <span className="font-display font-semibold tabular-nums">{asPercent(progressOf(goal))}%</span>
        {steps.length > 0 && (
          <span className="truncate text-muted-foreground">{`${stepsDone(steps)} of ${steps.length} steps`}</span>
        )}
        {goal.targetDate && <TargetDate goal={goal} today={today} className="ml-auto" />}
      </div>
      {diagramStyle(goal.diagram) === 'none' ? (
        <WidgetNote>This goal has no diagram — it is a standing intention rather than a route.</WidgetNote>
      ) : steps.length === 0 ? (
        <WidgetNote>No steps yet. Add them on the goal and they appear here.</WidgetNote>
      ) : (
        <WidgetBody>
          <RowsScroller>
            <StepList goal={goal} locked={locked} onToggle={onToggle} className="p-3" />
          </RowsScroller>
        </WidgetBody>
      )}
    </>
  )
}
