import { ArrowDown, ArrowUp, Check, Pencil, Trash2 } from 'lucide-react'
import type { MenuItems } from '@/lib/menu'
import type { Patch } from '@/workspace/records/types'
import { nextStepIndex, stepTitle, type Goal, type GoalStep } from '../model'

/** The common props of road maps and trees. */
export interface DiagramProps {
  goal: Goal
  accent: string
  /** The goal's progress from 0 to 1; null if it is unknown. */
  value: number | null
  locked: boolean
  /** The id of the step whose name is being edited. */
  renaming: string | null
  /** The id of the step whose name was last saved or cancelled by keyboard. Its button gets the focus. */
  renamed: string | null
  onRename: (stepId: string | null) => void
  onToggleStep: (step: GoalStep) => void
  onPatch: (patch: Patch<Goal>) => void
  onAddStep: () => void
}

export interface StepProps extends DiagramProps {
  step: GoalStep
  index: number
  /** This is the first step that is not done. */
  isNext: boolean
}

interface StepHintProps extends Pick<StepProps, 'step' | 'index' | 'isNext' | 'locked'> {
  /** The share of the goal in per cent if it was set by hand, or else 0. */
  percent: number
}

const asSentence = (text: string) => (/[.!?…]$/.test(text) ? text : `${text}.`)

export function stepHint({ step, index, isNext, locked, percent }: StepHintProps): string {
  if (locked) return 'This page is locked'
  return [
    asSentence(`${index + 1}. ${stepTitle(step)}`),
    isNext && 'You are up to this one.',
    percent > 0 && `Worth ${percent}% of this goal.`,
    `Click to mark ${step.done ? 'not done' : 'done'}.`,
  ]
    .filter(Boolean)
    .join(' ')
}

/** Moves a step by one place. */
function moved(steps: readonly GoalStep[], stepId: string, by: 1 | -1): GoalStep[] {
  const at = steps.findIndex(({ id }) => id === stepId)
  const step = steps[at]
  if (!step || !steps[at + by]) return [...steps]
  return steps.toSpliced(at, 1).toSpliced(at + by, 0, step)
}

/** If the step that will be deleted has the focus, moves it to the next step, or to the button for a new one. */
function focusNextStep() {
  const step = document.activeElement
  const buttons = [...(step?.closest('section')?.querySelectorAll('button') ?? [])]
  const at = buttons.findIndex((button) => button === step && button.ariaPressed !== null)
  if (at >= 0) buttons[at + 1]?.focus()
}

export function stepMenuItems({
  goal: { steps },
  step,
  locked,
  onRename,
  onToggleStep,
  onPatch,
}: Omit<StepProps, 'index' | 'isNext'>): MenuItems {
  if (locked) return []
  const move = (by: 1 | -1) => onPatch((goal) => ({ steps: moved(goal.steps, step.id, by) }))
  return [
    {
      id: 'done',
      label: step.done ? 'Mark not done' : 'Mark done',
      icon: Check,
      onSelect: () => onToggleStep(step),
    },
    { id: 'rename', label: 'Rename', icon: Pencil, onSelect: () => onRename(step.id) },
    step !== steps[0] && {
      id: 'earlier',
      label: 'Move earlier',
      icon: ArrowUp,
      separatorBefore: true,
      onSelect: () => move(-1),
    },
    step !== steps.at(-1) && {
      id: 'later',
      label: 'Move later',
      icon: ArrowDown,
      onSelect: () => move(1),
    },
    {
      id: 'delete',
      label: 'Delete step',
      icon: Trash2,
      danger: true,
      separatorBefore: true,
      onSelect() {
        focusNextStep()
        onPatch((goal) => ({ steps: goal.steps.filter(({ id }) => id !== step.id) }))
      },
    },
  ]
}

/** Returns each step with its index, and whether it is the first one that is not done. */
export function withStepState(steps: readonly GoalStep[]) {
  const next = nextStepIndex(steps)
  return steps.map((step, index) => ({ step, index, isNext: index === next }))
}
