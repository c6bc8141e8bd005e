/*
 * Defines the task columns as data, each entry joining its layout and sort field with a `cell`
 * function that draws the value and, where editing applies, an `edit` entry. Cells read the task
 * and a shared context, and they report clicks through callbacks in that context. The `write`
 * functions change nothing themselves: they return a partial task. Entries spread from the common
 * columns inherit whatever they do not override here.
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
import { Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { asDateOnly, formatDayDate } from '@/lib/dates'
import { formatEffort, parseEffort } from '../effort'
import {
  isDone,
  isOverdue,
  PRIORITIES,
  priorityMeta,
  progressIsAuto,
  progressOf,
  subtasksDone,
  withProgress,
  titleOf,
  type Task,
} from '../model'
import type { TaskSettings } from '../settings'
import { FocusToggle } from './FocusToggle'
import { progressHint } from './progressHint'

/** What the cells and the menu of a task need besides the task. */
export interface TaskContext {
  /**
   * Cells also receive `locked` and `patch`, which are not declared here because they come with
   * the context of the column type itself.
   */
  settings: TaskSettings
  today: string
  onToggleDone: (task: Task) => void
}

/**
 * Where an entry starts with a spread, the fields after it win, so moving the spread to the end
 * would undo the overrides.
 */
export const TASK_COLUMNS: readonly RowColumn<Task, TaskContext>[] = [
  {
    ...CHECK_COLUMN,
    // Uses `titleOf` for the label, whereas the name column passes the raw title on.
    cell: (task, { locked, onToggleDone }) => (
      <CellCheckbox
        label={`Mark "${titleOf(task)}" ${isDone(task) ? 'not done' : 'done'}`}
        checked={isDone(task)}
        locked={locked}
        onToggle={() => onToggleDone(task)}
      />
    ),
  },
  {
    id: 'name',
    label: 'Name',
    width: 'minmax(18rem, 2fr)',
    min: 14,
    indent: true,
    sort: 'title',
    // A task with 1 of 4 subtasks done shows "1/4"; without subtasks the count is left out rather
    // than shown as "0/0".
    cell: (task) => (
      <RowName
        name={task.title}
        done={isDone(task)}
        count={task.subtasks.length > 0 ? `${subtasksDone(task)}/${task.subtasks.length}` : undefined}
      />
    ),
    edit: {
      text: {
        read: (task) => task.title,
        // Trimming means that a name of nothing but spaces is saved as an empty string.
        write: (text) => ({ title: text.trim() }),
        placeholder: 'Task name',
        before: <DisclosureSlot />,
      },
    },
  },
  { ...STATUS_COLUMN, phone: 3 },
  {
    id: 'dueDate',
    label: 'Due date',
    width: '8.5rem',
    min: 8.5,
    phone: 1,
    sort: 'due',
    // The warning colour needs both the page setting and an overdue task. `today` comes from the
    // context, so all rows are judged against the same day.
    cell: (task, { settings, today }) =>
      task.dueDate ? (
        <span
          className={cx(
            'truncate',
            settings.highlightOverdue && isOverdue(task, today) && 'text-danger-text',
          )}
        >
          {formatDayDate(task.dueDate)}
        </span>
      ) : (
        <Empty />
      ),
    edit: {
      day: { read: (task) => task.dueDate ?? '', write: (day) => ({ dueDate: asDateOnly(day) }) },
    },
  },
  {
    id: 'priority',
    label: 'Priority',
    width: '7rem',
    min: 7,
    phone: 2,
    sort: 'priority',
    hideOnPhone: isDone,
    cell: (task) => (
      <Pill color={priorityMeta(task.priority).color}>{priorityMeta(task.priority).label}</Pill>
    ),
    edit: {
      choice: {
        options: PRIORITIES,
        // Reading and writing both go through `priorityMeta`, so the selected id and the saved id
        // are in the form that it returns.
        read: (task) => priorityMeta(task.priority).id,
        write: (id) => ({ priority: priorityMeta(id).id }),
      },
    },
  },
  {
    id: 'progress',
    label: 'Progress',
    width: '10rem',
    min: 10,
    phone: false,
    sort: 'progress',
    // The cell shows the progress from `progressOf`, which may be derived, and marks it as manual
    // when it is not automatic.
    cell: (task) => (
      <ProgressCell progress={progressOf(task)} isManual={!progressIsAuto(task)} hint={progressHint(task)} />
    ),
    edit: {
      text: { ...PERCENT_FIELD, write: withProgress },
    },
  },
  { ...CATEGORY_COLUMN, label: 'Tags', width: '9.5rem', min: 9.5 },
  {
    id: 'effort',
    label: 'Effort',
    width: '5.5rem',
    min: 5.5,
    phone: false,
    sort: 'effort',
    // Null means that no effort is set. An effort of 0 is not null and is formatted like any
    // other.
    cell: ({ effortMinutes }, { settings }) =>
      effortMinutes === null ? (
        <Empty />
      ) : (
        <span className="truncate tabular-nums">{formatEffort(effortMinutes, settings.hoursPerDay)}</span>
      ),
    edit: {
      // A function instead of a fixed object, because the text depends on `hoursPerDay`. `read`
      // takes the task from the enclosing call and ignores its own argument.
      text: (task, { settings }) => ({
        read: () => formatEffort(task.effortMinutes, settings.hoursPerDay),
        write: (text) => ({ effortMinutes: parseEffort(text, settings.hoursPerDay) }),
        placeholder: '3d, 4h, 90m',
        align: 'tabular',
      }),
    },
  },
  {
    id: 'focus',
    label: 'Focus',
    width: '5.5rem',
    min: 5.5,
    align: 'center',
    phone: false,
    // There is no `edit` entry: the button flips the value directly, and the patch carries just
    // that one field.
    cell: ({ id, needsFocus }, { locked, patch }) => (
      <FocusToggle on={needsFocus} locked={locked} onToggle={() => patch(id, { needsFocus: !needsFocus })} />
    ),
  },
  {
    ...NOTE_COLUMN,
    // Replaces the cell drawn by the common column while keeping the rest of its definition. An
    // empty note shows the empty mark.
    cell: ({ notes }) => (notes ? <span className="truncate">{notes}</span> : <Empty />),
  },
]
