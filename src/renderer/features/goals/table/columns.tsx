/*
 * Describes the columns of the goals table: how each cell is drawn, what it sorts by and how it is
 * edited. Cells read the goal and a shared context with settings, today's date and the callback
 * for the check mark. Editors never change the goal themselves; their `write` turns the input into
 * a patch. Common columns are reused, with single fields overridden after the spread.
 */
import { CellCheckbox } from '@/components/table/cells/CellCheckbox'
import { DisclosureSlot, Empty } from '@/components/table/cells/cells'
import { ProgressCell } from '@/components/table/cells/ProgressCell'
import { RowName } from '@/components/table/cells/RowName'
import {
  CATEGORY_COLUMN,
  CHECK_COLUMN,
  NOTE_COLUMN,
  PERCENT_FIELD,
  STATUS_COLUMN,
} from '@/components/table/columns/commonColumns'
import type { RowColumn } from '@/components/table/columns/rowColumn'
import { cx } from '@/lib/cx'
import { asDateOnly, formatDayDate } from '@/lib/dates'
import {
  isBehind,
  isDone,
  progressHint,
  progressIsAuto,
  progressOf,
  titleOf,
  withProgress,
  type Goal,
} from '../model'
import type { GoalSettings } from '../settings'
import { StepsCell } from './StepsCell'

/** What the cells and the menu of a goal need besides the goal. */
interface GoalContext {
  settings: GoalSettings
  /**
   * Passed in and not read in the cells, so that all rows are compared with the same day.
   */
  today: string
  onToggleAchieved: (goal: Goal) => void
}

export const GOAL_COLUMNS: readonly RowColumn<Goal, GoalContext>[] = [
  {
    ...CHECK_COLUMN,
    // The check mark has no patch of its own. It shows whether the goal is done and leaves the
    // change to `onToggleAchieved`.
    cell: (goal, { locked, onToggleAchieved }) => (
      <CellCheckbox
        label={`Mark "${titleOf(goal)}" ${isDone(goal) ? 'not achieved' : 'achieved'}`}
        checked={isDone(goal)}
        locked={locked}
        onToggle={() => onToggleAchieved(goal)}
      />
    ),
  },
  {
    id: 'name',
    label: 'Name',
    width: 'minmax(14rem, 2fr)',
    min: 14,
    indent: true,
    sort: 'title',
    // Gets the stored title, even if it is empty. The label of the check mark uses `titleOf`
    // instead.
    cell: (goal) => <RowName name={goal.title} done={isDone(goal)} />,
    edit: {
      text: {
        read: (goal) => goal.title,
        // Spaces around the name are not stored: " Run 10k " becomes "Run 10k".
        write: (text) => ({ title: text.trim() }),
        placeholder: 'Goal name',
        before: <DisclosureSlot />,
      },
    },
  },
  {
    id: 'targetDate',
    label: 'Target date',
    width: '8.5rem',
    min: 8.5,
    phone: 1,
    sort: 'target',
    // The warning colour needs both the setting and a goal that is behind; a goal without a date
    // shows an empty cell. The editor works with strings, so a missing date is read as an empty
    // one, and `asDateOnly` converts the input before it is written.
    cell: (goal, { settings, today }) =>
      goal.targetDate ? (
        <span
          className={cx(
            'truncate',
            settings.highlightBehind && isBehind(goal, today) && 'font-medium text-danger-text',
          )}
        >
          {formatDayDate(goal.targetDate)}
        </span>
      ) : (
        <Empty />
      ),
    edit: {
      day: { read: (goal) => goal.targetDate ?? '', write: (day) => ({ targetDate: asDateOnly(day) }) },
    },
  },
  CATEGORY_COLUMN,
  { ...STATUS_COLUMN, phone: 2 },
  {
    id: 'progress',
    label: 'Progress',
    width: '10rem',
    min: 10,
    phone: false,
    sort: 'progress',
    // Shows the effective progress and marks it as manual if it isn't derived automatically. When
    // edited, the cell uses the shared percent field, but with `withProgress` as its `write`, the
    // same function that the panel uses.
    cell: (goal) => (
      <ProgressCell progress={progressOf(goal)} isManual={!progressIsAuto(goal)} hint={progressHint(goal)} />
    ),
    edit: {
      text: { ...PERCENT_FIELD, write: withProgress },
    },
  },
  {
    id: 'steps',
    label: 'Steps',
    width: '5.5rem',
    min: 5.5,
    align: 'center',
    phone: 3,
    cell: (goal) => <StepsCell steps={goal.steps} />,
  },
  NOTE_COLUMN,
]
