import { ArrowDown, ArrowUp, Check, Pencil, Trash2 } from 'lucide-react'
import type { MenuItems } from '@/lib/menu'
import type { Patch } from '@/workspace/records/types'
import { nextStepIndex, stepTitle, type Goal, type GoalStep } from '../model'

/** What a road map and a tree are drawn from, alike. */
export interface DrawingProps {
  goal: Goal
  accent: string
  /** The goal's progress from 0 to 1, or null where nothing tells. */
  value: number | null
  locked: boolean
  /** The step whose name is being typed. */
  renaming: string | null
  /** The step whose name was ended by a key, which goes on there. */
  renamed: string | null
  onRename: (stepId: string | null) => void
  onToggleStep: (step: GoalStep) => void
  onPatch: (patch: Patch<Goal>) => void
  onAddStep: () => void
}

/** One step in a drawing of its goal. */
export interface StepProps extends DrawingProps {
  step: GoalStep
  /** Its place, counted from 0. */
  index: number
  /** The one that the user is up to. */
  isNext: boolean
}

interface StepHintProps extends Pick<StepProps, 'step' | 'index' | 'isNext' | 'locked'> {
  /** The share set by hand in percent, or 0. */
  percent: number
}

/** A step's tooltip. */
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

/** A step at another place of its list; the others keep their order. */
function moved(steps: readonly GoalStep[], stepId: string, by: 1 | -1): GoalStep[] {
  const at = steps.findIndex(({ id }) => id === stepId)
  const step = steps[at]
  if (!step || !steps[at + by]) return [...steps]
  return steps.toSpliced(at, 1).toSpliced(at + by, 0, step)
}

/** From a step that goes away the keyboard moves on to what follows it: another one, or the place for a new one. */
function leaveStep() {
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
        leaveStep()
        onPatch((goal) => ({ steps: goal.steps.filter(({ id }) => id !== step.id) }))
      },
    },
  ]
}

/** The goal's steps with what their drawings need to know of each. */
export function drawnSteps(steps: readonly GoalStep[]) {
  const next = nextStepIndex(steps)
  return steps.map((step, index) => ({ step, index, isNext: index === next }))
}
