/*
 * Shows one goal with all its editable fields and turns every edit into a patch of that goal.
 * Values are read from the `goal` prop, so an edit shows up once the patched goal comes back as a
 * new prop. Title, notes and the name of a new step go through drafts first, while choices such as
 * status, colour or diagram are patched at once. Steps are edited line by line, with a share that
 * is either set by hand or computed from the other steps.
 */
import { Target } from 'lucide-react'
import { useEffect, type RefObject } from 'react'
import { DayField } from '@/components/page/panel/DayField'
import {
  GrowingText,
  NotesText,
  PanelField,
  PanelPair,
  VocabularyField,
  borderlessStyles,
} from '@/components/page/panel/panelFields'
import { PanelBoundary } from '@/components/page/panel/PanelBoundary'
import { focusLine, PanelFrame, usePanelLocked } from '@/components/page/panel/PanelFrame'
import { PanelLines } from '@/components/page/panel/PanelLines'
import { PillChoice } from '@/components/page/settings/settingsParts'
import { useDraft } from '@/components/page/panel/useDraft'
import type { RowsPage } from '@/components/page/useRowsPage'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { ColorSwatches } from '@/components/ui/fields/ColorSwatches'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { NoteLink } from '@/features/links/NoteLink'
import { cx } from '@/lib/cx'
import { asDateOnly, formatDayDate } from '@/lib/dates'
import { asPercent, parsePercent } from '@/lib/percent'
import { canonicalStatus, STATUSES } from '@/lib/statuses'
import { useToday } from '@/lib/useToday'
import type { Patch } from '@/workspace/records/types'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { goals } from './data'
import { PercentInput } from './details/PercentInput'
import { StepName } from './details/StepName'
import {
  DIAGRAM_STYLES,
  diagramStyle,
  emptyStep,
  isBehind,
  isDone,
  progressHint,
  progressOf,
  progressSummary,
  stepWeights,
  withProgress,
  withStep,
  type Goal,
  type GoalStep,
} from './model'
import type { GoalSettings } from './settings'

interface GoalDetailPanelProps {
  /** Use `ids.key(goal.id)` as the React key of the panel, so that it stays mounted when the goal's id changes. */
  goal: Goal
  /** The page that the goal belongs to. */
  pageId: string
  settings: GoalSettings
  /**
   * The flag as the page knows it. PanelFrame and `usePanelLocked` both start from it, and
   * NoteLink gets the result of the hook.
   */
  locked?: boolean | undefined
  /** The id of a new step. Its name gets the focus as soon as the step is rendered. */
  newStepRef?: RefObject<string | null> | undefined
  /**
   * Takes the goal id, the fields or a function that returns them, an argument that this panel
   * leaves undefined, and the options with the undo group.
   */
  onPatch: RowsPage<Goal>['patch']
  onDelete: (goalId: string) => void
  onClose: () => void
}

/** The detail panel of a goal. */
export const GoalDetailPanel = (props: GoalDetailPanelProps) => (
  <PanelBoundary {...props} records={goals} id={props.goal.id}>
    <GoalPanel {...props} />
  </PanelBoundary>
)

/**
 * Separate from the exported component, so that all hooks below run in a child of PanelBoundary
 * and not beside it.
 */
function GoalPanel(props: GoalDetailPanelProps) {
  const { goal, pageId, settings, newStepRef, onDelete, onClose } = props
  const { openPageSettings } = usePageSettingsDialog()
  const locked = usePanelLocked(props.locked)
  const today = useToday()
  // Binds the goal id, so that the fields below only name what changes. `undoGroup` is wrapped in
  // an options object only if the caller passes one; without it the last argument stays undefined.
  // The name and percent inputs of this panel hand over such a group with their writes.
  const patch = (fields: Patch<Goal>, undoGroup?: object) =>
    props.onPatch(goal.id, fields, undefined, undoGroup && { undoGroup })
  // `title` and `notes` have a stored value and a way to write it back. `newStep` has no `write`:
  // its text remains a draft of this panel until PanelLines makes a step from it.
  const draft = useDraft(goals, pageId, goal.id, {
    title: { stored: goal.title, write: (title) => patch({ title }) },
    notes: { stored: goal.notes, write: (notes) => patch({ notes }), limit: 'text' },
    newStep: { stored: '' },
  })
  // A new step can only be focused once its line is rendered, which is after the goal has come
  // back with the longer list; therefore the effect depends on `goal.steps`. The ref is cleared
  // only if `focusLine` succeeds. Otherwise the id is kept and tried again at the next change of
  // the steps. Setting the ref alone doesn't run the effect, as a ref causes no render.
  useEffect(() => {
    if (newStepRef?.current && focusLine(newStepRef.current)) newStepRef.current = null
  }, [newStepRef, goal.steps])
  // Used for the selected pill and for the hint below it, so the two agree. The raw `goal.diagram`
  // is not compared directly.
  const style = diagramStyle(goal.diagram)
  // The effective progress, which fills the bar. The input gets it as `computed`, beside the
  // stored `goal.progress` as its value.
  const progress = progressOf(goal)
  // Runs parallel to `goal.steps`: the share at index 2 belongs to the third step.
  const shares = stepWeights(goal.steps)
  // If this is empty, the "Created" line at the end of the panel is left out.
  const createdOn = asDateOnly(goal.createdAt)

  // PanelLines calls this for a step to get the fields of its line. A weight of null means that
  // the share is computed, and the tooltip then names the percentage; any other weight counts as
  // set by hand. Both inputs write through `withStep`, which is given the step and just the
  // changed field.
  const stepFields = (step: GoalStep) => {
    // `indexOf` compares by identity, so `step` has to be the object from `goal.steps` and not a
    // copy. For a copy the index is -1, `shares[-1]` is undefined and the share falls back to 0.
    const share = shares[goal.steps.indexOf(step)] ?? 0
    return (
      <>
        <StepName step={step} onWrite={(title, undoGroup) => patch(withStep(step, { title }), undoGroup)} />
        <PercentInput
          label="Share of this goal"
          title={
            step.weight === null
              ? `Automatic: an even split of what is left (${asPercent(share)}%)`
              : 'Set by hand — type 0 to go back to an even split'
          }
          value={step.weight}
          computed={share}
          onWrite={(percent, undoGroup) =>
            patch(withStep(step, { weight: parsePercent(percent) }), undoGroup)
          }
        />
      </>
    )
  }

  // PanelFrame gets the raw `props.locked`, not the result of the hook. The title takes the focus
  // if the goal has no title yet or if its draft asks for it. A chosen status passes through
  // `canonicalStatus` before it is stored. Changes to the list of steps are patched with a
  // function, so they apply to the steps that the function receives and not to those of this
  // render; a list captured here could be out of date by then.
  return (
    <PanelFrame records={goals} locked={props.locked} onDelete={() => onDelete(goal.id)} onClose={onClose}>
      <div className="flex items-start gap-2.5">
        <Target
          aria-hidden
          className={cx('mt-1 size-4.5 shrink-0', isDone(goal) ? 'text-success-text' : 'text-primary-strong')}
        />
        <GrowingText
          {...draft.title}
          aria-label="Goal name"
          placeholder="What are you aiming at?"
          autoFocus={!goal.title || draft.title.autoFocus}
          className="font-display text-dialog"
        />
      </div>
      <PanelField label="Progress" hint={<span title={progressHint(goal)}>{progressSummary(goal)}</span>}>
        <div className="flex h-7 items-center gap-2">
          <ProgressBar percent={asPercent(progress)} className="flex-1" />
          <PercentInput
            label="Progress"
            value={goal.progress}
            computed={progress}
            onWrite={(percent, undoGroup) => patch(withProgress(percent), undoGroup)}
          />
        </div>
      </PanelField>
      <PanelPair>
        <PanelField label="Status">
          <ChoiceField
            aria-label="Status"
            className={borderlessStyles}
            options={STATUSES}
            value={goal.status}
            onChange={(id) => patch({ status: canonicalStatus(id) })}
          />
        </PanelField>
        <PanelField label="Target">
          <DayField
            label="Target date"
            value={goal.targetDate}
            late={isBehind(goal, today)}
            onChange={(targetDate) => patch({ targetDate })}
          />
        </PanelField>
      </PanelPair>
      <PanelField label="Diagram">
        <PillChoice
          aria-label="Diagram"
          options={DIAGRAM_STYLES}
          value={style}
          onChange={(diagram) => patch({ diagram })}
          className="justify-start py-1"
        />
        <p className="mt-1.5 text-label text-muted-foreground">
          {DIAGRAM_STYLES.find(({ id }) => id === style)?.hint}
        </p>
      </PanelField>
      <PanelField label="Colour">
        <ColorSwatches value={goal.color} onChange={(color) => patch({ color })} className="py-1" />
        <p className="mt-1.5 text-label text-muted-foreground">Draws this goal’s chain in the diagram.</p>
      </PanelField>
      <VocabularyField
        label="Category"
        noun="categories"
        placeholder="No category"
        options={settings.tags}
        value={goal.tags}
        onChange={(tags) => patch({ tags })}
        onOpenSettings={() => void openPageSettings(pageId, 'categories')}
      />
      <PanelLines
        noun="step"
        lines={goal.steps}
        createLine={emptyStep}
        value={draft.newStep.value}
        onValue={draft.newStep.onChange}
        addsOnBlur
        onChange={(change) => patch(({ steps }) => ({ steps: change(steps) }))}
      >
        {stepFields}
      </PanelLines>
      <PanelField label="Note">
        <NotesText
          {...draft.notes}
          aria-label="Note"
          placeholder="Why this matters, or what counts as done."
          rows={2}
        />
        <div className="mt-1">
          <NoteLink value={goal.noteLink} locked={locked} onChange={(noteLink) => patch({ noteLink })} />
        </div>
      </PanelField>
      {createdOn && (
        <p className="border-t border-border pt-3 text-label text-muted-foreground select-text">
          Created {formatDayDate(createdOn)}
        </p>
      )}
    </PanelFrame>
  )
}
