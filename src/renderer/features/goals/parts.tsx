/*
 * Draws the steps of a goal as a vertical chain of dots, lines and boxes. The goal's colour is
 * resolved once per list, and `stepSkin` turns it into the tint of each open step, stronger for
 * the next one. Ticking is left to the caller: the list only reports the clicked step and shows
 * the state it gets back through `goal`.
 */
import { Check } from 'lucide-react'
import type { CSSProperties } from 'react'
import { accentColor } from '@/components/ui/fields/ColorSwatches'
import { cx } from '@/lib/cx'
import { diagramStyle, nextStepIndex, stepTitle, type Goal, type GoalStep } from './model'

/** Small components that show a goal, also on other pages. */

/** Returns the colours of an open step, made from the colour of its goal. Done steps have their own styles. */
export function stepSkin(step: { done: boolean; isNext: boolean; accent: string }): CSSProperties {
  // Inline styles would win over classes, so a done step gets none and keeps the background and
  // border from its class names.
  if (step.done) return {}
  // Mixes the accent with transparency, so whatever lies behind the step shows through. At 12
  // percent, 88 percent of the mix is transparent.
  const tint = (percent: number) => `color-mix(in srgb, ${step.accent} ${percent}%, transparent)`
  // The next step gets about twice the tint of other open steps: 24 instead of 12 percent for the
  // background, and 55 instead of 28 for the border.
  return { background: tint(step.isNext ? 24 : 12), borderColor: tint(step.isNext ? 55 : 28) }
}

interface StepListProps {
  goal: Goal
  /** Without this callback, the steps are read-only. */
  onToggle?: ((step: GoalStep) => void) | undefined
  /**
   * Has an effect only together with `onToggle`, since read-only steps can't be clicked anyway.
   */
  locked?: boolean | undefined
  className?: string | undefined
}

/** The steps of a goal from top to bottom. A click ticks a step. */
export function StepList({ goal, onToggle, locked = false, className }: StepListProps) {
  const { steps } = goal
  // A tree has no fixed order to show, so its names carry no number and its connecting lines are
  // dashed.
  const isTree = diagramStyle(goal.diagram) === 'tree'
  // Computed for the whole list, so at most one step is highlighted as the next one.
  const next = nextStepIndex(steps)
  const accent = accentColor(goal.color)
  return (
    <ol className={cx('flex flex-col gap-1.5', className)}>
      {steps.map((step, index) => {
        const { id, done } = step
        const name = stepTitle(step)
        const isNext = index === next
        const content = (
          <>
            <span className={cx('line-clamp-2 leading-4', done && 'line-through decoration-faint')}>
              {isTree ? name : `${index + 1}. ${name}`}
            </span>
            {done && <Check aria-label="Done" className="size-3.5 shrink-0 text-primary-strong" />}
          </>
        )
        // Shared by the button and the read-only span, so that a step looks the same in both. The
        // button sets its own `className` after spreading these props; in the other order, its
        // focus and hover classes would be lost.
        const stepProps = {
          className: cx(
            'relative flex min-h-7 min-w-0 flex-1 items-center gap-2 rounded-control border px-2.5 py-1 text-left',
            done && 'border-transparent bg-primary/15 text-muted-foreground',
            isNext && 'sheen font-medium',
          ),
          style: stepSkin({ done, isNext, accent }),
        }
        // The line to the following dot is left out for the last step. A locked button has
        // `aria-disabled` instead of `disabled`, which keeps it focusable and lets its title
        // explain the lock. That attribute doesn't stop clicks, so the handler checks `locked`
        // itself.
        return (
          <li key={id} className="relative flex items-center gap-3">
            {index < steps.length - 1 && (
              <span
                aria-hidden
                className={cx(
                  'absolute top-[calc(50%+7px)] -bottom-[calc(50%-1px)] left-[7px] border-l-2 border-border',
                  isTree && 'border-dashed',
                )}
              />
            )}
            <span
              aria-hidden
              className={cx('mx-1 size-2 shrink-0 rounded-pill', done ? 'bg-primary' : 'bg-border-strong')}
            />
            {onToggle ? (
              <button
                type="button"
                aria-pressed={done}
                aria-disabled={locked || undefined}
                title={
                  locked
                    ? 'This page is locked'
                    : `${index + 1}. ${name} — click to mark ${done ? 'not done' : 'done'}.`
                }
                onClick={() => !locked && onToggle(step)}
                {...stepProps}
                className={cx(
                  stepProps.className,
                  'focus-ring transition-[filter,color,background-color]',
                  locked ? 'cursor-not-allowed opacity-60' : 'hover:brightness-95 dark:hover:brightness-115',
                )}
              >
                {content}
              </button>
            ) : (
              <span title={name} {...stepProps}>
                {content}
              </span>
            )}
          </li>
        )
      })}
    </ol>
  )
}
