/*
 * Renders one goal with its header and, unless it is folded or has no diagram, its steps as a tree
 * or a road. It holds only the state of renaming a step; the goal, the selection and the folding
 * come from outside and change through actions. One drawing object carries the values and
 * callbacks that both diagrams use. Adding a step saves it first and then starts naming it.
 */
import { memo, useState } from 'react'
import type { RowsPage } from '@/components/page/useRowsPage'
import { accentColor } from '@/components/ui/fields/ColorSwatches'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import type { MenuItems } from '@/lib/menu'
import type { Patch } from '@/workspace/records/types'
import { diagramStyle, emptyStep, progressOf, titleOf, toggledStep, type Goal, type GoalStep } from '../model'
import { Chain } from './Chain'
import { GoalHeader } from './GoalHeader'
import { GoalTree } from './GoalTree'
import { roadWidth, trackEdges, type SectionLayout } from './sectionHeight'
import { isCramped } from './track'

/**
 * Each callback gets the goal or its id, so one object can serve all sections.
 */
export interface GoalActions {
  onFold: (goalId: string) => void
  onSelect: (goal: Goal) => void
  onOpenDetails: (goal: Goal) => void
  /** Opens the panel to name a new step, for a goal without a diagram. */
  onNameInDetails: (goal: Goal, step: GoalStep) => void
  /** By default, only the status changes and the steps stay as they are. */
  onToggleAchieved: (goal: Goal, change?: Patch<Goal>) => void
  onPatch: RowsPage<Goal>['patch']
  /**
   * Takes the section's own way to add a step, so that the menu entry starts the naming as well.
   */
  menuOf: (goal: Goal, onAddStep: () => void) => MenuItems
}

interface GoalSectionProps extends SectionLayout {
  goal: Goal
  today: string
  highlightBehind: boolean
  selected: boolean
  actions: GoalActions
}

/** One goal: its header, and its steps as a road map or a tree. */
export const GoalSection = memo(function GoalSection(props: GoalSectionProps) {
  const { goal, phone, locked, selected, folded, actions } = props
  const { onFold, onOpenDetails } = actions
  // The id of the step whose name is being edited in the diagram, or null.
  const [renaming, setRenaming] = useState<string | null>(null)
  const [renamed, setRenamed] = useState<string | null>(null)
  const style = diagramStyle(goal.diagram)
  const open = style !== 'none' && !folded
  const patch = (fields: Patch<Goal>) => actions.onPatch(goal.id, fields)
  const openDetails = () => onOpenDetails(goal)
  const addStep = () => {
    // Created outside the patch, so that the saved step and the one to be named have the same id.
    const step = emptyStep('New step')
    const name = () => {
      if (style === 'none') {
        actions.onNameInDetails(goal, step)
        return
      }
      // The name field is part of the diagram, so a folded goal has to open before the field can
      // show.
      if (folded) onFold(goal.id)
      setRenaming(step.id)
    }
    // A function of the goal, so that the step is added to the steps it has when the patch is
    // applied and not to those of this render.
    const add = ({ steps }: Goal) => ({ steps: [...steps, step] })
    // The naming waits for onApply, because the diagram can only show a field for a step that the
    // goal already contains.
    actions.onPatch(goal.id, add, undefined, { onApply: name })
  }
  const drawing = {
    goal,
    accent: accentColor(goal.color),
    value: progressOf(goal),
    locked,
    renaming,
    renamed,
    onRename(stepId: string | null) {
      // Remembers the step that was being renamed only if an input still has the focus at this
      // moment. If the user has already moved on to another element, it is null.
      setRenamed(document.activeElement instanceof HTMLInputElement ? renaming : null)
      setRenaming(stepId)
    },
    onToggleStep: (step: GoalStep) => actions.onPatch(goal.id, toggledStep(step), 'tick step'),
    onPatch: patch,
    onAddStep: addStep,
  }
  // The context menu and the button in the header share this function, so they offer the same
  // entries.
  const menu = () => actions.menuOf(goal, addStep)
  const { left, right } = trackEdges(phone)

  return (
    <ContextActions items={menu}>
      <section
        data-row-id={goal.id}
        aria-label={titleOf(goal)}
        onClick={() => actions.onSelect(goal)}
        onDoubleClick={openDetails}
        className={cx(
          'group relative h-full border-b border-border transition-colors select-none data-[state=open]:bg-fill-1',
          selected &&
            'bg-selected before:absolute before:inset-y-0 before:left-0 before:w-0.5 before:bg-primary',
        )}
      >
        <GoalHeader
          {...props}
          accent={drawing.accent}
          value={drawing.value}
          menu={menu}
          open={open}
          onPatch={patch}
        />
        {open && style === 'tree' && (
          <div className="-mt-0.75" style={{ paddingLeft: left, paddingRight: right - 22 }}>
            <GoalTree {...drawing} />
          </div>
        )}
        {open && style === 'roadmap' && (
          <div
            className={cx(
              isCramped(roadWidth(props)) && '-mt-1.5 overflow-x-auto overflow-y-hidden pt-1.5 pb-2',
            )}
          >
            <div className="w-max" style={{ paddingLeft: left, paddingRight: right }}>
              <Chain {...drawing} width={roadWidth(props)} />
            </div>
          </div>
        )}
      </section>
    </ContextActions>
  )
})
