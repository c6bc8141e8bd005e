/*
 * Shows goals in three forms: a row with a wide progress bar, a row with a checkbox, and the
 * target date alone, which other views can place themselves. The rows keep no state and report
 * clicks to their parent. `isBehind` decides in each form when the date or the bar turns red, so
 * the same goal looks late everywhere.
 */
import { CalendarDays } from 'lucide-react'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { Pill } from '@/components/ui/Pill'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { isBehind, isDone, progressOf, titleOf, type Goal } from '@/features/goals/model'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { asPercent } from '@/lib/percent'
import { statusMeta } from '@/lib/statuses'
import { RowLines, RowTitle, WidgetRow } from '../card/WidgetRow'

interface GoalRowProps {
  goal: Goal
  /**
   * Passed in rather than read here, so that the rows of a list can be judged against the same
   * day.
   */
  today: string
  /** The side panel shows this goal. */
  open: boolean
  onOpen: () => void
}

interface TargetDateProps {
  goal: Goal
  today: string
  /**
   * Allows an explicit undefined, so a parent can hand on its own optional class name even under
   * strict optional property types.
   */
  className?: string | undefined
}

/**
 * Does not check for a missing date itself: `GoalStatus` and `SingleGoal` render it only if the
 * goal has one. The class name comes last, after the shared ones.
 */
export function TargetDate({ goal, today, className }: TargetDateProps) {
  return (
    <span
      className={cx(
        'flex shrink-0 items-center gap-1.5 text-small tabular-nums',
        isBehind(goal, today) ? 'font-medium text-danger-text' : 'text-muted-foreground',
        className,
      )}
    >
      <CalendarDays aria-hidden className="size-3.5" />
      {formatDayDate(goal.targetDate)}
    </span>
  )
}

/** The height of a `GoalStatus` in px. */
export const statusHeight = ({ targetDate }: Goal) => (targetDate ? 73 : 52)

/** A goal with its progress bar and its target date. */
export function GoalStatus({ goal, today, open, onOpen }: GoalRowProps) {
  const percent = asPercent(progressOf(goal))
  // The height has to agree with `statusHeight`, which allows 52 px for the title and the bar and
  // 21 px more, 73 in all, if the date is shown. A change to the gap, the text or the bar here
  // needs a change there.
  return (
    <WidgetRow open={open} className="flex-col items-stretch justify-center gap-1">
      <div className="flex items-center gap-3">
        <RowTitle
          title={goal.title}
          untitled="Untitled goal"
          onOpen={onOpen}
          className={cx('min-h-5', isDone(goal) && 'text-muted-foreground')}
        />
        <span className="font-display font-semibold tabular-nums">{percent}%</span>
      </div>
      <ProgressBar percent={percent} ink={isBehind(goal, today) ? 'bg-danger' : 'bg-primary'} />
      {goal.targetDate && <TargetDate goal={goal} today={today} />}
    </WidgetRow>
  )
}

/**
 * Ticking exists in the one-line form alone, so a `GoalStatus` needs neither of these.
 */
interface TickedRowProps extends GoalRowProps {
  locked: boolean
  onToggle: () => void
}

/** A goal in one line, with a checkbox. */
export function GoalRow({ goal, today, open, onOpen, locked, onToggle }: TickedRowProps) {
  // The label of the checkbox names what a click will do, not the present state: a done goal
  // offers “in progress”.
  const done = isDone(goal)
  const status = statusMeta(goal.status)
  // Colours the bar and the date alike. Unlike `TargetDate`, the date column is kept for a goal
  // without a date and filled with a dash, so that the columns stay aligned.
  const behind = isBehind(goal, today)
  return (
    <WidgetRow open={open}>
      <Checkbox
        checked={done}
        disabled={locked}
        title={locked ? 'This page is locked' : undefined}
        onCheckedChange={onToggle}
        aria-label={`Mark “${titleOf(goal)}” ${done ? 'in progress' : 'done'}`}
      />
      <RowLines>
        <RowTitle
          title={goal.title}
          untitled="Untitled goal"
          onOpen={onOpen}
          className={done ? 'text-muted-foreground line-through decoration-faint' : undefined}
        />
        <div className="flex items-center gap-3">
          <Pill color={status.color} className="shrink-0">
            {status.label}
          </Pill>
          <ProgressBar
            percent={asPercent(progressOf(goal))}
            ink={behind ? 'bg-danger' : 'bg-primary'}
            className="w-9"
          />
          <span
            className={cx(
              'ml-auto min-w-22 shrink-0 text-right text-small tabular-nums',
              behind ? 'font-medium text-danger-text' : 'text-muted-foreground',
            )}
          >
            {formatDayDate(goal.targetDate) || '—'}
          </span>
        </div>
      </RowLines>
    </WidgetRow>
  )
}
