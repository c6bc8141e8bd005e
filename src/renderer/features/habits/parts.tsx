/*
 * Draws the day cell, icon, schedule, streak, target and completion rate of a habit from values
 * that the model computes. The day cell derives a single `DayState`, and its text, its colour and
 * whether it reacts to clicks all follow from that. Nothing here stores a count: a click leaves
 * through `onLog` as a step, and the cell changes once it is rendered with an updated habit.
 */
import { CircleDashed, Flame } from 'lucide-react'
import type { CSSProperties } from 'react'
import { Empty } from '@/components/table/cells/cells'
import { accentColor } from '@/components/ui/fields/ColorSwatches'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { Pill } from '@/components/ui/Pill'
import { counted } from '@/lib/counted'
import { cx } from '@/lib/cx'
import { formatWeekday } from '@/lib/dates'
import { asPercent } from '@/lib/percent'
import {
  dayKind,
  dayState,
  describeSchedule,
  logCount,
  SCHEDULE_KINDS,
  scheduleOf,
  streaksOf,
  streakUnit,
  targetOf,
  titleOf,
  type DayState,
  type Habit,
  type LogStep,
  type Score,
} from './model'
import './dayCell.css'

/** Small components that show a habit, also on other pages. */

/** Describes a day and, if it is not obvious, what a click does. */
function describeDay(habit: Habit, day: string, state: DayState): string {
  const [count, target] = [logCount(habit, day), targetOf(habit)]
  // An empty unit adds nothing, so the goal reads "30 pages" or just "30".
  const goal = `${target}${habit.unit && ` ${habit.unit}`}`
  // Filling a day that has reached its target would set it back to 0, so the hint appears only
  // below the target. With a target of 1, a plain click already fills the day.
  const fill = target > 1 && count < target ? ' · right-click to fill the day' : ''
  // Only an unlogged day can be "due", so today is named by its weekday once it has a count.
  const prefix = `${titleOf(habit)}, ${state === 'due' ? 'today' : formatWeekday(day)}: `
  // There is no default, so a new `DayState` needs its own case, or the cell would have no name.
  switch (state) {
    case 'done':
      // The count can be above the goal, for example 5 of 3 after the target was lowered.
      return prefix + (target > 1 ? `${count} of ${goal} — done` : 'done')
    case 'partial':
      return `${prefix}${count} of ${goal}${fill}`
    case 'due':
      return prefix + (target > 1 ? `not logged, ${goal} to go${fill}` : 'not logged yet')
    case 'missed':
      return `${prefix}not logged${fill}`
    case 'off':
      // A day is "off" for two reasons: the schedule leaves it out, or it is a past day of a
      // weekly habit without a count. Only the kind of the day tells them apart.
      return (
        prefix +
        (dayKind(habit, day) === 'optional'
          ? 'not logged — any day this week counts'
          : 'not scheduled — click to log it anyway')
      )
    case 'future':
      return `${prefix}still to come`
    case 'before':
      return `${prefix}before this habit was created`
  }
}

/**
 * Mixing with transparent makes the colour see-through: 25 percent gives the ink at a quarter of
 * its opacity.
 */
const faded = (ink: string, percent: number) => `color-mix(in srgb, ${ink} ${percent}%, transparent)`

/** Returns the habit's colour for a day with a count. Below the target, only a part of the square is filled. */
function dayStyles(habit: Habit, state: DayState, count: number): CSSProperties | undefined {
  // The other states get no inline style, which leaves their look to the class and `data-state`.
  if (state !== 'done' && state !== 'partial') return undefined
  const ink = accentColor(habit.color, 'var(--primary)')
  if (state === 'done') return { backgroundColor: ink }
  // One of four fills the lowest 25% of the square. The stop `transparent 0` lies before the
  // previous one, so CSS moves it up to the same point, which gives a hard edge instead of a fade.
  return {
    borderColor: faded(ink, 70),
    color: accentColor(habit.color, 'var(--primary-strong)'),
    background: `linear-gradient(to top, ${faded(ink, 25)} ${(100 * count) / targetOf(habit)}%, transparent 0)`,
  }
}

interface HabitCellProps {
  habit: Habit
  day: string
  today: string
  locked?: boolean | undefined
  /** Among many days, Tab stops only at some. */
  tabIndex?: number | undefined
  /**
   * Receives a step rather than a new count, so that the count can be worked out from the latest
   * habit when clicks come faster than rendering.
   */
  onLog: (habit: Habit, day: string, step: LogStep) => void
}

/** One habit on one day. A click adds one, Shift+click removes one, and a right click fills the day. */
export function HabitCell({ habit, day, today, locked = false, tabIndex, onLog }: HabitCellProps) {
  const state = dayState(habit, day, today)
  // A future day that already has a count is "done" or "partial", so it can still be changed.
  const inert = locked || state === 'future' || state === 'before'
  const name = describeDay(habit, day, state)
  const count = logCount(habit, day)
  return (
    <button
      type="button"
      aria-label={name}
      title={name}
      aria-disabled={inert || undefined}
      data-day={day}
      data-state={state}
      tabIndex={tabIndex}
      className="habit-day focus-ring"
      data-ink={habit.color ?? undefined}
      style={dayStyles(habit, state, count)}
      onClick={(event) => {
        // `aria-disabled` leaves the button clickable, so the handler has to return by itself. The
        // click then goes on to the elements around the cell.
        if (inert) return
        // Keeps a click handler on a surrounding row from reacting to the same click.
        event.stopPropagation()
        onLog(habit, day, event.shiftKey ? -1 : 1)
      }}
      // If nothing can be logged, the context menu of the row opens instead.
      onContextMenu={(event) => {
        if (inert) return
        // Suppresses the browser's own menu. Unlike the click above, the event still bubbles,
        // marked as `defaultPrevented`.
        event.preventDefault()
        onLog(habit, day, 'fill')
      }}
    >
      {state === 'partial' && count}
    </button>
  )
}

export function HabitGlyph({ habit, className }: { habit: Habit; className?: string | undefined }) {
  const icon = habit.icon === null ? null : { id: habit.icon }
  return (
    <PageIcon
      page={{ icon }}
      typeIcon={CircleDashed}
      className={cx('size-4 self-center text-muted-foreground', className)}
    />
  )
}

export function ScheduleChip({ habit }: { habit: Habit }) {
  const text = describeSchedule(habit)
  // The colour follows the kind and not the text: a habit with all seven weekdays chosen reads
  // "Every day" but keeps the colour of "Certain days".
  const { kind } = scheduleOf(habit)
  return (
    <Pill color={SCHEDULE_KINDS.find(({ id }) => id === kind)?.color} title={text}>
      {text}
    </Pill>
  )
}

interface StreakProps {
  habit: Habit
  today: string
  /**
   * Makes a difference only for weekly habits, whose streak counts weeks.
   */
  weekStartsOn: number
}

export function StreakBadge({ habit, today, weekStartsOn }: StreakProps) {
  const { current } = streaksOf(habit, today, weekStartsOn)
  // The badge shows only the first letter, "d" or "w"; the full word is in the label and the
  // tooltip.
  const unit = streakUnit(habit)
  const name = current === 0 ? 'No streak yet' : `${counted(current, unit)} in a row`
  return (
    <span
      role="img"
      aria-label={name}
      title={name}
      className={cx(
        'inline-flex items-center gap-1 font-display tabular-nums',
        current === 0 && 'text-muted-foreground',
      )}
    >
      <span className="font-semibold">{current}</span>
      <span className="text-tiny text-muted-foreground">{unit.charAt(0)}</span>
      <Flame className={cx('size-3.5', current > 0 ? 'text-primary-strong' : 'text-faint')} />
    </span>
  )
}

/** Shows "3×" or "30 pages". */
export function TargetLabel({ habit }: { habit: Habit }) {
  // At least 1, even if a smaller target is stored.
  const target = targetOf(habit)
  if (!habit.unit) return <span className="tabular-nums">{target}×</span>
  return (
    <span className="truncate tabular-nums">
      {target} <span className="text-muted-foreground">{habit.unit}</span>
    </span>
  )
}

export function RateMeter({ rate: { done, due, fraction } }: { rate: Score }) {
  // The fraction is also 0 if nothing was due, and showing it as 0% would look like a habit that
  // was missed every time.
  if (due === 0)
    return (
      <span title="Nothing was due in this window">
        <Empty />
      </span>
    )
  // The bar is at least 1.5% wide for anything above 0, so 1% stays visible, while 0 keeps it
  // empty. The number beside it is not adjusted.
  const percent = asPercent(fraction)
  return (
    <span title={`${done} of ${due} completed`} className="flex w-full items-center gap-3">
      <span aria-hidden className="h-1 flex-1 overflow-hidden rounded-pill bg-fill-3">
        <span
          className="block h-full rounded-pill bg-primary"
          style={{ width: `${percent && Math.max(percent, 1.5)}%` }}
        />
      </span>
      <span className="w-9 flex-none text-right font-display text-small font-medium tabular-nums">
        {percent}%
      </span>
    </span>
  )
}
