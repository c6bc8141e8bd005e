/*
 * Provides the pieces from which a goal diagram is built: the mark of the goal, the button of a
 * step, the field for its name and the button for a new step. The caller's `className` decides
 * size and layout, while the pieces add state colours and behaviour. They keep no state: ticks,
 * patches and the end of renaming go out through the callbacks in the props. Clicks on the buttons
 * and the name field stop there, so handlers around the diagram do not see them.
 */
import { Plus, Target } from 'lucide-react'
import type { ReactNode } from 'react'
import { NameInput } from '@/components/ui/fields/NameInput'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import { asPercent } from '@/lib/percent'
import { isDone, progressHint, stepTitle, withStep } from '../model'
import { stepSkin } from '../parts'
import { stepHint, stepMenuItems, type DiagramProps, type StepProps } from './steps'

interface GoalMarkProps extends Pick<DiagramProps, 'goal' | 'accent' | 'value'> {
  className: string
}

/** Represents the goal in its diagram, and shows its progress. */
export function GoalMark({ goal, accent, value, className }: GoalMarkProps) {
  // A done goal gets its background from a class, so the inline one must be left out, or it would
  // override the class. The number comes from `value`, where 0 shows as a percentage and only null
  // as a dash.
  const done = isDone(goal)
  return (
    <span
      title={progressHint(goal)}
      className={cx(
        'gap-2 font-display text-body font-medium tabular-nums',
        className,
        done && 'bg-success/12 text-success-text',
      )}
      style={{
        borderColor: `color-mix(in srgb, ${accent} 45%, transparent)`,
        ...(done ? {} : { background: `color-mix(in srgb, ${accent} 18%, transparent)` }),
      }}
    >
      <Target className="size-4 shrink-0" style={done ? undefined : { color: accent }} />
      {value === null ? '—' : `${asPercent(value)}%`}
    </span>
  )
}

interface StepButtonProps extends StepProps {
  className: string
  children: ReactNode
}

/** A step in the diagram. A click ticks it, and a right click opens its menu. */
export function StepButton({ className, children, ...props }: StepButtonProps) {
  // `autoFocus` works only when the button is mounted. That suffices in the tree, where the button
  // replaces the name field after editing.
  const { step, index, isNext, accent, locked, renamed, onToggleStep } = props
  // `aria-disabled` keeps a locked button focusable and its hint available, but does not block
  // clicks. `focusNextStep` recognises step buttons by `aria-pressed`, so that attribute must
  // stay.
  return (
    <ContextActions items={stepMenuItems(props)}>
      <button
        type="button"
        autoFocus={renamed === step.id}
        aria-label={`Mark "${stepTitle(step)}" ${step.done ? 'not done' : 'done'}`}
        aria-pressed={step.done}
        aria-current={isNext ? 'step' : undefined}
        aria-disabled={locked || undefined}
        title={stepHint({ step, index, isNext, locked, percent: asPercent(step.weight) })}
        onClick={(event) => {
          // Comes before the check for the lock, so that a click on a locked step does not reach
          // the elements around it either.
          event.stopPropagation()
          if (!locked) onToggleStep(step)
        }}
        className={cx(
          className,
          'focus-ring transition-[filter,color,background-color]',
          step.done && 'border-transparent bg-fill-2 text-muted-foreground',
          isNext && 'sheen font-medium',
          locked ? 'cursor-not-allowed opacity-60' : 'hover:brightness-95 dark:hover:brightness-115',
        )}
        style={stepSkin({ done: step.done, isNext, accent })}
      >
        {children}
      </button>
    </ContextActions>
  )
}

interface AddStepButtonProps extends Pick<DiagramProps, 'onAddStep'> {
  className: string
}

/**
 * Knows nothing about the lock, so the caller has to leave it out on a locked page, as `GoalTree`
 * does. It stops double clicks separately, because they are events of their own and still bubble
 * if the clicks were stopped.
 */
export function AddStepButton({ onAddStep, className }: AddStepButtonProps) {
  return (
    <button
      type="button"
      aria-label="Add a step"
      onClick={(event) => {
        event.stopPropagation()
        onAddStep()
      }}
      onDoubleClick={(event) => event.stopPropagation()}
      className={cx(
        className,
        'gap-1.5 border-dashed border-border-strong text-muted-foreground focus-ring transition-colors hover:border-control hover:text-foreground',
      )}
    >
      <Plus className="size-[15px]" />
      Step
    </button>
  )
}

interface StepNameFieldProps extends Pick<StepProps, 'step' | 'onRename' | 'onPatch'> {
  className: string
}

/** Replaces the name of a step while it is being edited. */
export function StepNameField({ step, className, onRename, onPatch }: StepNameFieldProps) {
  // An unchanged name sends no patch, but still ends the editing. The patch is a function that
  // finds the step by its id in the goal it is given, so other changes to that goal are kept.
  const commit = (title: string) => {
    if (title !== step.title) onPatch(withStep(step, { title }))
    onRename(null)
  }
  // `contents` gives the wrapper no box, so the input itself is the flex item of the row and
  // `flex-1` works. Events still bubble through the wrapper.
  return (
    <span
      className="contents"
      onClick={(event) => event.stopPropagation()}
      onDoubleClick={(event) => event.stopPropagation()}
    >
      <NameInput
        name={step.title}
        onCommit={commit}
        onCancel={() => onRename(null)}
        className={cx('border-none bg-transparent', className)}
      />
    </span>
  )
}
