/*
 * Draws the resting view of one task cell, choosing the markup by column id and handing ids it
 * does not know to the shared property cell. The task row renders it for its cells, except where a
 * typed field takes the place of the content. It keeps no state: the checkbox, the focus button
 * and the subtask disclosure report through `actions`, and the result comes back as a new `task`
 * or `expanded` prop. The progress cell pairs its figure with a hint that explains where the
 * figure comes from.
 */
import { CellCheckbox } from '@/components/table/cells/CellCheckbox'
import { Empty } from '@/components/table/cells/cells'
import type { TableColumn } from '@/components/table/columns/columns'
import { PropertyCell } from '@/components/table/columns/properties'
import { RowName } from '@/components/table/cells/RowName'
import { OverflowPills, Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { FocusIcon } from '@/workspace/pageGlyphs'
import { formatEffort } from '../effort'
import {
  asPercent,
  formatDueDate,
  isDone,
  isOverdue,
  priorityMeta,
  progressIsAuto,
  progressOf,
  statusMeta,
  subtasksDone,
  tracksFocus,
  type Task,
} from '../model'
import { ProgressBar } from '../ProgressBar'
import { tagMeta, type TaskSettings } from '../settings'
import type { TaskActions } from './TaskTable'

interface CellContentProps {
  column: TableColumn
  task: Task
  settings: TaskSettings
  today: string
  locked: boolean
  expanded: boolean
  actions: TaskActions
}

export function CellContent(props: CellContentProps) {
  const { column, task, settings, today, locked, expanded, actions } = props
  const name = task.title || 'task'
  // Binds the task id, so the focus button and the property cell hand over just the fields that
  // change.
  const patch = (fields: Partial<Task>) => actions.onPatch(task.id, fields)

  switch (column.id) {
    case 'check':
      return (
        <CellCheckbox
          label={`Mark "${task.title}" ${isDone(task) ? 'not done' : 'done'}`}
          checked={isDone(task)}
          locked={locked}
          onToggle={() => actions.onToggleDone(task)}
        />
      )
    case 'name': {
      // With 2 of 5 subtasks done the name shows "2/5". With no subtasks both the count and the
      // disclosure are undefined, so there is nothing to expand.
      const count = task.subtasks.length
      return (
        <RowName
          name={task.title}
          untitled="Untitled task"
          done={isDone(task)}
          count={count > 0 ? `${subtasksDone(task)}/${count}` : undefined}
          slot
          disclosure={
            count > 0
              ? {
                  open: expanded,
                  label: expanded ? 'Hide subtasks' : 'Show subtasks',
                  onToggle: () => actions.onToggleExpand(task.id),
                }
              : undefined
          }
          openLabel={`Open ${name}`}
          onOpen={() => actions.onOpenDetails(task)}
          menuLabel={`Actions for ${name}`}
        />
      )
    }
    case 'status': {
      const { color, label } = statusMeta(task.status)
      return <Pill color={color}>{label}</Pill>
    }
    case 'priority': {
      const { color, label } = priorityMeta(task.priority)
      return <Pill color={color}>{label}</Pill>
    }
    case 'dueDate':
      if (!task.dueDate) return <Empty />
      return (
        <span
          className={cx(
            'truncate',
            settings.highlightOverdue && isOverdue(task, today) && 'text-danger-text',
          )}
        >
          {formatDueDate(task.dueDate)}
        </span>
      )
    case 'effort':
      // Tested against null rather than for truthiness, so an effort of 0 minutes is still
      // formatted instead of shown as empty.
      if (task.effortMinutes === null) return <Empty />
      return (
        <span className="truncate tabular-nums">
          {formatEffort(task.effortMinutes, settings.hoursPerDay)}
        </span>
      )
    case 'focus':
      return (
        <FocusToggle
          on={task.needsFocus}
          locked={locked}
          onToggle={() => patch({ needsFocus: !task.needsFocus })}
        />
      )
    case 'tags':
      if (task.tags.length === 0) return <Empty />
      // Tasks hold tag ids. The label and colour are looked up in the page's settings on each
      // render, so editing a tag there needs no change to the tasks.
      return <OverflowPills items={task.tags.map((id) => tagMeta(settings.tags, id))} />
    case 'progress':
      return <Progress task={task} />
    case 'note':
      return task.notes ? <span className="truncate">{task.notes}</span> : <Empty />
    // The columns built from the page's own properties end up here, as their ids match no built-in
    // case. A built-in column without a case would be drawn as a property too.
    default:
      return (
        <PropertyCell
          column={column}
          row={task}
          name={name}
          tags={settings.tags}
          locked={locked}
          onPatch={patch}
        />
      )
  }
}

function FocusToggle({ on, locked, onToggle }: { on: boolean; locked: boolean; onToggle: () => void }) {
  // Used as the tooltip while the toggle is off. Once it is on, the tooltip says where the task
  // shows, even on a locked page.
  const offer = locked ? 'This page is locked' : 'Send this to the Focus page'
  return (
    <button
      type="button"
      aria-label={on ? 'Remove from Focus' : 'Mark as needing focus'}
      aria-pressed={on}
      aria-disabled={locked || undefined}
      title={on ? 'Shows on the Focus page' : offer}
      className={cx(
        'grid size-7 place-items-center rounded-menu text-faint focus-ring transition-colors aria-disabled:opacity-50',
        !locked && 'hover:bg-fill-2 hover:text-foreground',
        on && 'text-primary-strong hover:text-primary-strong',
      )}
      onClick={(event) => {
        // Without this the click would bubble up to the row, whose handler selects the task.
        event.stopPropagation()
        // `aria-disabled` does not stop clicks the way `disabled` would, so this test is what
        // keeps a locked page unchanged.
        if (!locked) onToggle()
      }}
    >
      <FocusIcon className="size-4" />
    </button>
  )
}

/** Where a task's progress comes from, and the way back from a value set by hand. */
export function progressHint(task: Task): string | undefined {
  // The order of the tests matters: a value set by hand wins over subtasks, and subtasks win over
  // logged focus time. A task with both subtasks and focus time therefore reads "From subtasks".
  const hasSubtasks = task.subtasks.length > 0
  if (!progressIsAuto(task))
    return hasSubtasks
      ? 'Set by hand — overrides the subtasks. Type 0 to go back to automatic'
      : 'Set by hand — type 0 to go back to automatic'
  if (hasSubtasks) return 'From subtasks'
  if (tracksFocus(task)) return 'From logged focus time'
  return isDone(task) ? 'Done' : undefined
}

function Progress({ task }: { task: Task }) {
  const progress = progressOf(task)
  // Null means there is no progress to show, which differs from 0: that still draws a bar with
  // "0%".
  if (progress === null) return <Empty />
  // The bar and the number share this one value, so they cannot disagree through separate
  // rounding.
  const percent = asPercent(progress)
  return (
    <span title={progressHint(task)} className="flex w-full items-center gap-3">
      <ProgressBar percent={percent} className="flex-1" />
      <span
        className={cx(
          'w-9 flex-none text-right font-display text-small tabular-nums',
          progressIsAuto(task) ? 'text-muted-foreground' : 'font-medium',
        )}
      >
        {percent}%
      </span>
    </span>
  )
}
