import { cx } from '@/lib/cx'
import { asPercent } from '@/lib/percent'
import { stepWeights, type GoalStep } from './model'

interface StepShareProps {
  step: GoalStep
  /** All steps of the goal. */
  steps: readonly GoalStep[]
  className?: string | undefined
}

/** The share that a step has in its goal. It stands out if it was set by hand. */
export function StepShare({ step, steps, className }: StepShareProps) {
  const byHand = step.weight !== null
  return (
    <span
      title={byHand ? 'Set by hand in the panel' : 'An even split of what the hand-set steps leave over'}
      className={cx(
        'shrink-0 font-display text-label tabular-nums',
        byHand ? 'font-semibold' : 'text-soft-foreground',
        className,
      )}
    >
      {asPercent(stepWeights(steps)[steps.indexOf(step)])}%
    </span>
  )
}
