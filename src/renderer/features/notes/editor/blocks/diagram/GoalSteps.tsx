import { Check } from 'lucide-react'
import { accentColor } from '@/components/ui/fields/ColorSwatches'
import { diagramStyle, nextStepIndex, progressOf, stepsDone, type Goal } from '@/features/goals/model'
import { stepSkin } from '@/features/goals/parts'
import { cx } from '@/lib/cx'
import { asPercent } from '@/lib/percent'
import { statusMeta } from '@/lib/statuses'

/** How far a goal is, and its way there from top to bottom. */
export function GoalSteps({ goal }: { goal: Goal }) {
  const { steps } = goal
  const style = diagramStyle(goal.diagram)
  const next = nextStepIndex(steps)
  const accent = accentColor(goal.color)
  const summary = [
    statusMeta(goal.status).label,
    `${asPercent(progressOf(goal))}%`,
    ...(steps.length > 0 ? [`${stepsDone(steps)} of ${steps.length} steps`] : []),
  ]
  return (
    <>
      <p>{summary.join(' · ')}</p>
      {style === 'none' ? (
        <p className="my-1.5">This goal has no diagram — it is a standing intention rather than a route.</p>
      ) : steps.length === 0 ? (
        <p className="my-1.5">No steps yet. Add them on the goal to see them here.</p>
      ) : (
        <ol className="my-2 flex max-w-110 flex-col gap-1.5 text-foreground">
          {steps.map(({ id, title, done }, place) => {
            const name = title || 'Untitled step'
            return (
              <li key={id} className="relative flex items-center gap-3">
                {place < steps.length - 1 && (
                  <span
                    aria-hidden
                    className={cx(
                      'absolute top-1/2 -bottom-[calc(50%+6px)] left-[7px] border-l-2 border-border',
                      style === 'tree' && 'border-dashed',
                    )}
                  />
                )}
                <span
                  aria-hidden
                  className={cx(
                    'relative mx-1 size-2 shrink-0 rounded-pill ring-3 ring-background',
                    done ? 'bg-primary' : 'bg-border-strong',
                  )}
                />
                <span
                  title={name}
                  className={cx(
                    'relative flex h-7 min-w-0 flex-1 items-center gap-2 rounded-control border px-2.5',
                    done && 'border-transparent bg-primary/15 text-muted-foreground',
                    place === next && 'sheen font-medium',
                  )}
                  style={stepSkin({ done, isNext: place === next, accent })}
                >
                  <span className={cx('truncate', done && 'line-through decoration-faint')}>
                    {style === 'tree' ? name : `${place + 1}. ${name}`}
                  </span>
                  {done && <Check aria-label="Done" className="size-3.5 shrink-0 text-primary-strong" />}
                </span>
              </li>
            )
          })}
        </ol>
      )}
      <p>Read-only — this follows the goal. Open it to change anything.</p>
    </>
  )
}
