/*
 * Links a task to a goal, or to one step of it, and says what finishing the task will do. Without
 * a goal, a picker in a popover sets the link; with one, `LinkedGoal` looks up the goal's row and
 * offers its steps. Each change leaves through `onPatch` as a partial patch, so the caller holds
 * the link and this code keeps just the open state of the popover.
 */
import { Plus, Target, Unlink } from 'lucide-react'
import { useState } from 'react'
import { PanelField } from '@/components/page/panel/panelFields'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { SelectField } from '@/components/ui/fields/SelectField'
import { IconButton } from '@/components/ui/IconButton'
import { goals } from '@/features/goals/data'
import { stepTitle, titleOf } from '@/features/goals/model'
import { GOAL_KINDS } from '@/features/links/kinds'
import { useLinkedRow } from '@/features/links/linkedRow'
import { TargetPicker } from '@/features/links/TargetPicker'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import { stageReveal } from '@/workspace/revealBus'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Task } from '../model'

/**
 * The three fields form one link. Linking and unlinking write them together, so that no step or
 * page of an earlier goal is left behind. Choosing a step changes `goalStepId` alone.
 */
type GoalLink = Pick<Task, 'goalId' | 'goalStepId' | 'goalPageId'>

interface TaskGoalFieldProps {
  task: GoalLink
  locked: boolean
  onPatch: (patch: Partial<GoalLink>) => void
}

export function TaskGoalField({ task, locked, onPatch }: TaskGoalFieldProps) {
  const [open, setOpen] = useState(false)
  return (
    <PanelField label="Goal" icon={Target}>
      {task.goalId ? (
        <LinkedGoal
          task={task}
          locked={locked}
          onPatch={onPatch}
          onClear={() => onPatch({ goalId: null, goalStepId: '', goalPageId: null })}
        />
      ) : (
        <Popover open={open} onOpenChange={setOpen}>
          <PopoverTrigger
            disabled={locked}
            className="flex h-8 w-full items-center justify-center gap-2 rounded-control border border-dashed border-border-strong text-small text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground disabled:opacity-50 data-[state=open]:bg-fill-3"
          >
            <Plus className="size-3.5" />
            Count this towards a goal
          </PopoverTrigger>
          <PopoverContent className="w-72 p-2">
            <TargetPicker
              kinds={GOAL_KINDS}
              onPick={({ pageId, row }) => {
                // A pick without a row names no goal, so it closes the popover and leaves the task
                // as it is. A new link starts with the whole goal.
                if (row) onPatch({ goalId: row.id, goalPageId: pageId, goalStepId: '' })
                setOpen(false)
              }}
            />
          </PopoverContent>
        </Popover>
      )}
    </PanelField>
  )
}

/**
 * Its id equals the `goalStepId` of a new link, so the select shows this option until a step is
 * chosen.
 */
const WHOLE_GOAL = { id: '', label: 'The whole goal' }

/**
 * Covers three states of the goal: found, deleted, and not known yet. In the last one the button
 * reads "A goal" and can be used, and the select stays hidden unless steps are known.
 */
function LinkedGoal({ task, locked, onPatch, onClear }: TaskGoalFieldProps & { onClear: () => void }) {
  const { goalId, goalPageId, goalStepId } = task
  // `goal` is undefined while the row isn't there, so a missing row alone doesn't prove a
  // deletion. That is what `state` is for.
  const { row: goal, state } = useLinkedRow(goals, goalPageId, goalId)
  const { openPage } = useTabs()
  // The server sets the page of the goal for as long as the goal exists.
  const isDeleted = !goalPageId || state === 'deleted'
  const steps = goal?.steps ?? []
  // This waits for the goal, or each chosen step would look deleted during loading. With steps
  // `[a]` and `goalStepId` `b` it is true, and the select gets an extra option for `b`. Without
  // that, its value would match no option.
  const isStepDeleted = goal !== undefined && goalStepId !== '' && !steps.some(({ id }) => id === goalStepId)
  const openGoal = () => {
    // Narrows both ids from nullable to string for the calls below.
    if (!goalPageId || !goalId) return
    // Staged before the page opens, so that the goal to reveal is already known when the page
    // appears.
    stageReveal(goalPageId, goalId)
    openPage(goalPageId, { newTab: true })
  }
  return (
    <>
      <div className="flex min-h-8 items-center gap-1">
        <PAGE_ICONS.goals className="size-4 shrink-0 text-muted-foreground" />
        <button
          type="button"
          title={isDeleted ? undefined : 'Open the goal'}
          disabled={isDeleted}
          onClick={openGoal}
          className="flex min-h-7 min-w-0 items-center rounded-menu px-1.5 text-left focus-ring transition-colors enabled:hover:bg-fill-2 disabled:text-muted-foreground"
        >
          <span className="line-clamp-2 leading-4.5">
            {goal ? titleOf(goal) : isDeleted ? 'This goal is gone' : 'A goal'}
          </span>
        </button>
        {!locked && (
          <IconButton size="sm" label="Unlink the goal" onClick={onClear} className="ml-auto">
            <Unlink className="size-3.5" />
          </IconButton>
        )}
      </div>
      {(steps.length > 0 || isStepDeleted) && (
        <SelectField
          aria-label="Step of the goal"
          className="mt-1 w-full"
          options={[
            WHOLE_GOAL,
            ...(isStepDeleted ? [{ id: goalStepId, label: 'This step is gone' }] : []),
            ...steps.map((step) => ({
              id: step.id,
              label: `${step.done ? '✓ ' : ''}${stepTitle(step)}`,
            })),
          ]}
          value={goalStepId}
          onChange={(id) => onPatch({ goalStepId: id })}
        />
      )}
      {!isDeleted && (
        <p className="mt-1.5 text-label text-muted-foreground">
          {`Finishing this task ${isStepDeleted ? 'leaves the goal as it is' : goalStepId ? 'ticks that step' : 'marks the goal achieved'}.`}
        </p>
      )}
    </>
  )
}
