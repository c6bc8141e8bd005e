/*
 * Describes how a habit is shown and edited in the cells of a table row. The columns are constants
 * without state: a cell function gets the habit and, where it needs more, a context with the
 * current day, the start of the week and the callbacks. Editable columns pair a read function,
 * which gives the text to edit, with a write function, which turns the typed text into a patch of
 * the habit. The tracker builds its own first column from the name column, so a change there
 * affects both tables.
 */
import { Empty } from '@/components/table/cells/cells'
import { RowName } from '@/components/table/cells/RowName'
import { CATEGORY_COLUMN, NOTE_COLUMN } from '@/components/table/columns/commonColumns'
import type { RowColumn } from '@/components/table/columns/rowColumn'
import { counted } from '@/lib/counted'
import { recentRate, RATE_DAYS, streaksOf, streakUnit, targetOf, type Habit, type LogStep } from '../model'
import { HabitCell, HabitGlyph, RateMeter, ScheduleChip, StreakBadge, TargetLabel } from '../parts'
import type { HabitsSettings } from '../settings'
import { sanitiseTarget } from '../sanitiseTarget'

/** What the cells and the menu of a habit need besides the habit. */
export interface HabitContext {
  settings: HabitsSettings
  today: string
  weekStartsOn: number
  onLog: (habit: Habit, day: string, step: LogStep) => void
  onArchive: (habit: Habit) => void
}

const glyphOf = (habit: Habit) => <HabitGlyph habit={habit} className="mr-1.5" />

/**
 * Typed without HabitContext because the name needs only the habit itself.
 */
export const NAME_COLUMN: RowColumn<Habit> = {
  id: 'name',
  label: 'Habit',
  width: 'minmax(14rem, 2fr)',
  min: 14,
  sort: 'title',
  cell: (habit) => <RowName name={habit.title}>{glyphOf(habit)}</RowName>,
  edit: {
    text: (habit) => ({
      read: ({ title }) => title,
      write: (text) => ({ title: text.trim() }),
      placeholder: 'Habit name',
      before: glyphOf(habit),
    }),
  },
}

export const HABIT_COLUMNS: readonly RowColumn<Habit, HabitContext>[] = [
  {
    id: 'today',
    label: 'Today',
    width: '4.5rem',
    min: 4.5,
    align: 'center',
    fixed: true,
    // `locked` isn't part of HabitContext: the column type adds it to what a cell receives.
    cell: (habit, { today, locked, onLog }) => (
      <HabitCell habit={habit} day={today} today={today} locked={locked} onLog={onLog} />
    ),
  },
  NAME_COLUMN,
  {
    id: 'schedule',
    label: 'Schedule',
    width: '10rem',
    min: 10,
    phone: 2,
    sort: 'schedule',
    cell: (habit) => <ScheduleChip habit={habit} />,
  },
  {
    id: 'target',
    label: 'Target',
    width: '7.5rem',
    min: 7.5,
    phone: false,
    cell: (habit) => <TargetLabel habit={habit} />,
    edit: {
      text: {
        read: (habit) => String(targetOf(habit)),
        // An emptied field gives Number('') = 0, which is falsy, so the target becomes 1 and never
        // 0.
        write: (text) => ({ target: Number(text) || 1 }),
        sanitise: sanitiseTarget,
        placeholder: '1',
        inputMode: 'numeric',
        align: 'tabular',
      },
    },
  },
  {
    id: 'streak',
    label: 'Streak',
    width: '6.5rem',
    min: 6.5,
    phone: 1,
    sort: 'streak',
    cell: (habit, { today, weekStartsOn }) => (
      <StreakBadge habit={habit} today={today} weekStartsOn={weekStartsOn} />
    ),
  },
  {
    id: 'best',
    label: 'Best',
    width: '5.5rem',
    min: 5.5,
    phone: false,
    cell(habit, { today, weekStartsOn }) {
      // Only the longest run is used here, although it is worked out together with the current one
      // for `today`. A habit without any run gets the empty cell instead of a zero. The unit is
      // cut to its first letter, so 12 with the unit “day” would read 12d, and the tooltip has the
      // full wording.
      const { best } = streaksOf(habit, today, weekStartsOn)
      const unit = streakUnit(habit)
      if (best === 0) return <Empty />
      return (
        <span title={`Longest run: ${counted(best, unit)}`} className="text-muted-foreground tabular-nums">
          {best}
          {unit.charAt(0)}
        </span>
      )
    },
  },
  {
    id: 'rate',
    label: 'Completion',
    width: '10rem',
    min: 10,
    phone: false,
    sort: 'rate',
    // recentRate isn't told a number of days, so the period named in the tooltip has to agree with
    // the one that the model uses.
    cell: (habit, { today, weekStartsOn }) => (
      <span title={`Over the last ${RATE_DAYS} days`} className="w-full">
        <RateMeter rate={recentRate(habit, today, weekStartsOn)} />
      </span>
    ),
  },
  CATEGORY_COLUMN,
  NOTE_COLUMN,
]
