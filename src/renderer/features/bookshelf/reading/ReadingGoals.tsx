/*
 * Shows the reading goals of a page as a block of rows with their progress, and lets the user add,
 * edit or delete them. The goals and books come in as props, and nothing is stored here. Each
 * change leaves through onChange as a function that builds the new list from the current one.
 * Adding and editing share one popover form, which only reports the resulting goal, so the code
 * around it decides whether to append, replace or remove. The settings section for goals reuses
 * that popover.
 */
import { Check, Plus } from 'lucide-react'
import { useState, type ReactElement } from 'react'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'
import { asPercent } from '@/lib/percent'
import { useToday } from '@/lib/useToday'
import type { Book } from '../model'
import type { ReadingGoal } from '../settings'
import { Block } from './Block'
import { GoalForm } from './GoalForm'
import { describeGoal, emptyReadingGoal, measureGoal } from './measureGoal'

interface GoalsProps {
  goals: readonly ReadingGoal[]
  /** All books of the page. */
  books: readonly Book[]
  /** Receives a function that returns the new goals from the current ones. */
  onChange: (change: (goals: readonly ReadingGoal[]) => ReadingGoal[]) => void
}

/**
 * Hands all its props except locked on to each row, and appends a new goal at the end of the list.
 * While locked, the add button is left out and the rows become plain text.
 */
export function ReadingGoals({ locked, ...props }: GoalsProps & { locked: boolean }) {
  const { goals, onChange } = props
  return (
    <Block title="Reading goals">
      {goals.length === 0 && (
        <p className="px-4 py-3.5 text-small text-muted-foreground">
          None yet. A reading goal counts itself off this shelf — finish a book and it moves.
        </p>
      )}
      <div className="flex-1 py-1 empty:py-0">
        {goals.map((goal) => (
          <GoalRow key={goal.id} {...props} goal={goal} locked={locked} />
        ))}
      </div>
      {!locked && (
        <GoalPopover onSave={(goal) => onChange((now) => [...now, goal])}>
          <button
            type="button"
            className={cx(
              'flex h-10 w-full shrink-0 items-center justify-center gap-2 rounded-b-card text-small text-muted-foreground focus-ring -outline-offset-2 transition-colors hover:text-foreground',
              goals.length > 0 && 'border-t border-border',
            )}
          >
            <Plus className="size-4" />
            Add a reading goal
          </button>
        </GoalPopover>
      )}
    </Block>
  )
}

interface GoalPopoverProps {
  /** Undefined for a new goal. */
  goal?: ReadingGoal | undefined
  /**
   * Gets the goal from the form. The caller decides whether to append it or to put it in place of
   * an old one.
   */
  onSave: (goal: ReadingGoal) => void
  /**
   * Left out for a goal that is not in the list yet. The form then gets undefined instead of a
   * handler.
   */
  onDelete?: (() => void) | undefined
  /** The button that opens the form. */
  children: ReactElement
}

/** A button that opens the form for a goal in a popover. */
export function GoalPopover({ goal, onSave, onDelete, children }: GoalPopoverProps) {
  const [open, setOpen] = useState(false)
  // The function itself is passed, not its result, so React calls it for the first render only and
  // not on every render.
  const [newGoal, setNewGoal] = useState(emptyReadingGoal)
  const close = () => setOpen(false)
  const change = (next: boolean) => {
    setOpen(next)
    // Runs on opening only, so the form keeps its key, and with it its text, while the popover
    // closes. The new id also remounts the form for an existing goal, which drops edits that were
    // not saved last time.
    if (next) setNewGoal(emptyReadingGoal())
  }
  return (
    <Popover open={open} onOpenChange={change}>
      <PopoverTrigger asChild>{children}</PopoverTrigger>
      <PopoverContent align="start">
        <GoalForm
          // If the user opens the popover again while it is still closing, the old form would otherwise appear with its
          // old text.
          key={newGoal.id}
          goal={goal ?? newGoal}
          onSave={(next) => {
            close()
            onSave(next)
          }}
          onCancel={close}
          onDelete={
            onDelete &&
            (() => {
              close()
              onDelete()
            })
          }
        />
      </PopoverContent>
    </Popover>
  )
}

/**
 * Takes the whole list's onChange, because a row saves and deletes by returning a changed list.
 */
interface GoalRowProps extends GoalsProps {
  goal: ReadingGoal
  locked: boolean
}

/**
 * Measures the goal on every render, so the figures follow the books without being stored. Saving
 * replaces the entry with the same id and keeps its position. Deleting filters by id.
 */
function GoalRow({ goal, books, locked, onChange }: GoalRowProps) {
  const measure = measureGoal(goal, books, useToday())
  const percent = asPercent(measure.fraction)
  // Compares the counts, which may go past the target. With 13 of 12 books the fraction stops at
  // 1, and the goal is shown as met.
  const met = measure.done >= measure.target
  const styles = 'block w-full px-4 py-2.5 text-left'
  // Built once for both outcomes below: a plain block when locked, or the inside of the edit
  // button.
  const content = (
    <>
      <span className="flex items-baseline justify-between gap-3">
        <span className={cx('line-clamp-2 font-medium', !goal.label && 'text-muted-foreground italic')}>
          {goal.label || 'Untitled goal'}
        </span>
        <span
          className={cx(
            'flex shrink-0 items-center gap-1 font-display text-small tabular-nums',
            met ? 'font-medium text-success-text' : 'text-muted-foreground',
          )}
        >
          {met && <Check aria-hidden className="size-3.5" />}
          {percent}%
        </span>
      </span>
      <ProgressBar percent={percent} ink={met ? 'bg-success' : 'bg-info'} className="my-1.5 h-2" />
      <span className="block text-label text-muted-foreground tabular-nums">
        {describeGoal(goal, measure)}
      </span>
    </>
  )
  // The hook above has to stay before this return, so that the same hooks run whether the page is
  // locked or not.
  if (locked) return <div className={styles}>{content}</div>
  return (
    <GoalPopover
      goal={goal}
      onSave={(next) => onChange((now) => now.map((each) => (each.id === next.id ? next : each)))}
      onDelete={() => onChange((now) => now.filter(({ id }) => id !== goal.id))}
    >
      <button
        type="button"
        title="Edit this goal"
        className={cx(
          styles,
          'focus-ring -outline-offset-2 transition-colors hover:bg-fill-2 data-[state=open]:bg-fill-2',
        )}
      >
        {content}
      </button>
    </GoalPopover>
  )
}
