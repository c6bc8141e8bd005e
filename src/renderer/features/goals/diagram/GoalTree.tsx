/*
 * Draws a goal as a vertical tree: its mark on top, one row per step hanging from a line, and the
 * button for a new step unless the page is locked. `withStepState` adds the index and the "next"
 * flag to each step, and `TreeStep` then draws either a button or a name field, depending on
 * `renaming`. The sizes must agree with `treeHeight`, because `sectionHeight` computes the height
 * of a section without rendering it.
 */
import { Check } from 'lucide-react'
import { cx } from '@/lib/cx'
import { stepTitle } from '../model'
import { stepSkin } from '../parts'
import { StepShare } from '../StepShare'
import { AddStepButton, GoalMark, StepButton, StepNameField } from './marks'
import { withStepState, type DiagramProps, type StepProps } from './steps'
import { ROOT_GAP, STEP_H } from './treeHeight'

/**
 * Shared by the button and the row being edited, so that a row keeps its size when renaming
 * starts. Its 34 px and the 2 px of padding above and below make up the 38 px of `STEP_H`.
 */
const rowStyles =
  'relative flex h-[34px] w-full min-w-0 items-center gap-2.5 rounded-control border px-2.5 text-left text-row'

/** The steps of a goal as branches, each with its share. */
export function GoalTree(drawing: DiagramProps) {
  const { goal, accent, locked } = drawing
  // One style for the vertical line and the branches, so they look like one drawing.
  const line = { background: `color-mix(in srgb, ${accent} 35%, transparent)` }
  // Three steps on an unlocked page take 36 + 4 + 3 * 38 + 34 = 188 px, as `treeHeight` computes;
  // the last 34 are the button's 28 and its margin of 6. The vertical line is drawn in pieces, one
  // per row, and the last piece stops at half the height, where its branch leaves.
  return (
    <div>
      <GoalMark {...drawing} className="inline-flex h-9 items-center rounded-pill border px-3.25" />
      {goal.steps.length === 0 && (
        <p className="mt-1 text-small text-muted-foreground">
          No steps yet — this goal hasn’t been broken down.
        </p>
      )}
      <div className="ml-[17px]" style={{ paddingTop: goal.steps.length > 0 ? ROOT_GAP : 0 }}>
        {withStepState(goal.steps).map((each) => (
          <div
            key={each.step.id}
            className="relative flex items-center py-0.5 pl-5"
            style={{ height: STEP_H }}
          >
            <span
              className="absolute top-0 left-0 w-px"
              style={{ ...line, height: each.index === goal.steps.length - 1 ? '50%' : '100%' }}
            />
            <span className="absolute top-1/2 left-0 h-px w-5" style={line} />
            <TreeStep {...drawing} {...each} />
          </div>
        ))}
        {!locked && (
          <AddStepButton
            {...drawing}
            className="mt-1.5 ml-6 flex h-[28px] items-center rounded-pill border px-3 text-label"
          />
        )}
      </div>
    </div>
  )
}

function TreeStep(props: StepProps) {
  const { goal, step, isNext, accent, renaming } = props
  // If `renaming` is null, it equals no id, and the row stays a button.
  const isEdited = renaming === step.id
  // While its name is edited, a done step is drawn without its tick. This affects only the
  // drawing; `step.done` keeps its value.
  const done = step.done && !isEdited
  const content = (
    <>
      <span
        aria-hidden
        className={cx(
          'grid size-4 shrink-0 place-items-center rounded-check border-2 border-current',
          done ? 'bg-current/10' : 'opacity-45',
        )}
      >
        {done && <Check className="size-3 stroke-3" />}
      </span>
      {isEdited ? (
        <StepNameField {...props} className="h-full min-w-0 flex-1 outline-none" />
      ) : (
        <span
          className={cx(
            'line-clamp-2 min-w-0 flex-1 leading-[15px]',
            done && 'line-through decoration-faint',
          )}
        >
          {stepTitle(step)}
        </span>
      )}
      <StepShare step={step} steps={goal.steps} className={isEdited ? 'opacity-50' : undefined} />
    </>
  )
  // The name field must not end up inside the button, since HTML allows no input there and a click
  // would also tick the step.
  if (!isEdited)
    return (
      <StepButton {...props} className={rowStyles}>
        {content}
      </StepButton>
    )
  // Passes `done: false` to match the missing tick in `content`. This row has no context menu.
  return (
    <div
      className={cx(rowStyles, 'outline-2 outline-primary')}
      style={stepSkin({ done: false, isNext, accent })}
    >
      {content}
    </div>
  )
}
