/*
 * Shows the tasks of one page as a dashboard card, with a side panel for the opened task.
 * `useWidgetRows` holds the row state that the card, toolbar, list and panel share, and
 * `rankTasks` gives it the order. A row can open its task or tick it, and the panel edits the same
 * record through `patch`.
 */
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { Pill } from '@/components/ui/Pill'
import { tasks } from '@/features/tasks/data'
import {
  emptyTask,
  isDone,
  isOverdue,
  priorityMeta,
  TASK_QUERY,
  toggledDone,
  type Task,
} from '@/features/tasks/model'
import { TaskDetailPanel } from '@/features/tasks/panel'
import { useTaskSettings } from '@/features/tasks/settings'
import { TaskToolbar } from '@/features/tasks/toolbar'
import { cx } from '@/lib/cx'
import { daysUntil, formatDayDate } from '@/lib/dates'
import { statusMeta } from '@/lib/statuses'
import { useToday } from '@/lib/useToday'
import { useWidgetRows } from '../card/useWidgetRows'
import { WidgetCard } from '../card/WidgetCard'
import { WidgetList } from '../card/WidgetList'
import { NOTHING_MATCHES, WidgetNote } from '../card/WidgetNote'
import type { WidgetProps } from '../card/widgetProps'
import { RowLines, RowTitle, WidgetRow } from '../card/WidgetRow'
import { rankTasks } from './rankTasks'

export function TasksWidget(props: WidgetProps) {
  const { page } = props
  const { settings } = useTaskSettings(page.id)
  const today = useToday()
  // A tick goes through `patchInPlace`, because a done task ranks last and would otherwise jump
  // away under the pointer. Edits in the panel use the plain `patch`.
  const rows = useWidgetRows(props, {
    records: tasks,
    query: TASK_QUERY,
    vocabulary: settings.tags,
    titleOf: ({ title }) => title,
    rank: rankTasks,
  })
  // The key of the panel comes from `ids.key` and not from the bare id. React mounts a component
  // anew when its key changes, which would drop the focus and the text being typed.
  const { ids, panelRow, toolbar, locked } = rows

  // The empty text also looks at the search query: a search on a page without tasks reports that
  // nothing matches, not that the page has no tasks. The panel is a sibling of the card, so it
  // stays open when the list becomes empty.
  return (
    <>
      <WidgetCard
        {...props}
        {...rows.card}
        summary={summaryOf(rows.all, today)}
        toolbar={(tools) => <TaskToolbar {...toolbar} {...tools} onAdd={() => rows.add(emptyTask())} />}
      >
        {rows.visible.length === 0 ? (
          <WidgetNote>
            {rows.all.length > 0 || toolbar.query ? NOTHING_MATCHES : 'No tasks on this page yet.'}
          </WidgetNote>
        ) : (
          <WidgetList {...rows.list}>
            {(task) => (
              <TaskRow
                task={task}
                today={today}
                locked={locked}
                open={task === panelRow}
                onOpen={() => rows.open(task.id)}
                onToggle={() => rows.patchInPlace(task.id, toggledDone(task))}
              />
            )}
          </WidgetList>
        )}
      </WidgetCard>
      {panelRow && (
        <TaskDetailPanel
          key={ids.key(panelRow.id)}
          {...rows.panel}
          task={panelRow}
          pageId={page.id}
          settings={settings}
          onPatch={rows.patch}
        />
      )}
    </>
  )
}

/** Counts the overdue tasks, or if there are none, those due today, or else all open ones. */
function summaryOf(all: readonly Task[], today: string): string | null {
  // Done tasks are removed first, so a done task with a past date is not counted as overdue. With
  // one open task due two days ago, one due today and three others, the result is “1 overdue”;
  // once the late one is ticked, it is “1 due today”.
  const open = all.filter((task) => !isDone(task))
  const overdue = open.filter((task) => isOverdue(task, today)).length
  if (overdue > 0) return `${overdue} overdue`
  const due = open.filter(({ dueDate }) => daysUntil(dueDate, today) === 0).length
  if (due > 0) return `${due} due today`
  return open.length > 0 ? `${open.length} open` : null
}

interface TaskRowProps {
  task: Task
  today: string
  locked: boolean
  /**
   * True if this task is the same object as the one in the panel.
   */
  open: boolean
  onOpen: () => void
  onToggle: () => void
}

function TaskRow({ task, today, locked, open, onOpen, onToggle }: TaskRowProps) {
  const { title, dueDate } = task
  const done = isDone(task)
  // A done task shows its status in place of its priority, so there is a single pill in either
  // case.
  const chip = done ? statusMeta('done') : priorityMeta(task.priority)
  return (
    <WidgetRow open={open}>
      <Checkbox
        checked={done}
        disabled={locked}
        title={locked ? 'This page is locked' : undefined}
        onCheckedChange={onToggle}
        aria-label={`Mark “${title.trim() || 'Untitled'}” ${done ? 'not done' : 'done'}`}
      />
      <RowLines>
        <RowTitle
          title={title}
          onOpen={onOpen}
          className={done ? 'text-muted-foreground not-italic line-through decoration-faint' : undefined}
        />
        <div className="flex items-center gap-3">
          <Pill color={chip.color} className="shrink-0">
            {chip.label}
          </Pill>
          <span
            className={cx(
              'ml-auto min-w-22 shrink-0 text-right text-small tabular-nums',
              isOverdue(task, today) ? 'font-medium text-danger-text' : 'text-muted-foreground',
            )}
          >
            {dueDate ? formatDayDate(dueDate) : '—'}
          </span>
        </div>
      </RowLines>
    </WidgetRow>
  )
}
