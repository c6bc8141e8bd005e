/*
 * Tells the table how to show a goal's steps as lines below its row: where they are read, how a
 * changed list becomes a patch, and what stands around each name.
 */
import type { RowLines } from '@/components/table/rows/rowLines'
import { emptyStep, type Goal, type GoalStep } from '../model'
import { StepShare } from '../StepShare'

export const stepLines: RowLines<Goal, GoalStep> = {
  noun: 'step',
  height: 36,
  read: (goal) => goal.steps,
  write: (steps) => ({ steps }),
  createLine: emptyStep,
  // The position is found by identity and counted from 1, so it follows the order of the list.
  before: (step, { steps }) => (
    <span className="w-4 shrink-0 font-display text-label text-muted-foreground tabular-nums">
      {steps.indexOf(step) + 1}
    </span>
  ),
  after: (step, { steps }) => <StepShare step={step} steps={steps} className="ml-1" />,
}
