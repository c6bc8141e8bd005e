/*
 * Renders the task list of one page, its detail panel, and a sync component for each task that
 * `isLinked` accepts. The rows come first, the view is built on them, and the gestures need both,
 * so the three hooks depend on each other in that order. The settings of the page shape the CSV
 * format, the defaults of new tasks and the ranking of the list. The sync components are made from
 * `rows.all` and sit outside the frame, so neither a closed panel nor a filter on the view decides
 * whether they are mounted.
 */
import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { FirstRows } from '@/components/page/states'
import { RowsTable } from '@/components/page/rows/RowsTable'
import { useRowGestures } from '@/components/page/rows/useRowGestures'
import { useRowView } from '@/components/page/rows/useRowView'
import { useRowsPage } from '@/components/page/useRowsPage'
import { TableSkeleton } from '@/components/table/TableSkeleton'
import { useToday } from '@/lib/useToday'
import { TasksIcon } from '@/workspace/pageGlyphs'
import type { CalendarLink } from '@/workspace/records/types'
import type { PageProps } from '@/workspace/types'
import { tasksFromCsv, tasksToCsv } from './csv'
import { tasks } from './data'
import { isLinked } from './syncEvents'
import { duplicateOf, emptyTask, isDone, TASK_QUERY, toggledDone, withSubtasksDone, type Task } from './model'
import { TaskDetailPanel } from './panel'
import { useTaskSettings } from './settings'
import { TASK_COLUMNS } from './table/columns'
import { subtaskLines } from './table/subtaskLines'
import { taskMenu } from './taskMenu'
import { TaskEventSync } from './TaskEventSync'
import { TaskToolbar } from './toolbar'

export function TasksPage({ page, space, bare = false }: PageProps) {
  const { settings, update: updateSettings } = useTaskSettings(page.id)
  const today = useToday()

  const rows = useRowsPage<Task>({
    page,
    records: tasks,
    titleOf: ({ title }) => title,
    clearLabel: 'clear rows',
    file: {
      // Export and import need the same settings, because tags and times are read with them. At 6
      // hours per day, for example, an imported "1d" becomes 360 minutes.
      write: (all) => tasksToCsv(all, settings),
      read: (text) => tasksFromCsv(text, settings),
    },
    // Only on this page, where an undo also restores the subtasks.
    adjust: settings.completeSubtasksWithTask ? withSubtasksDone : undefined,
  })
  const { ids, locked } = rows
  const view = useRowView({
    rows,
    query: TASK_QUERY,
    vocabulary: settings.tags,
    ranked: settings.sinkCompleted,
  })

  const gestures = useRowGestures({
    rows,
    view,
    // The passed fields are spread last, so a value in `fields` wins over the page default for the
    // same field.
    createRow: (fields) => emptyTask({ ...settings.defaults, ...fields }),
    copyRow: duplicateOf,
    confirmDelete: settings.confirmDelete,
    bare,
  })

  // Patches only the link, directly through the collection and without the label that `rows.patch`
  // takes. Null unlinks the task. The event itself is adjusted later, by `syncEvents`, once the
  // change is confirmed.
  const writeCalendar = (id: string, calendar: CalendarLink | null) =>
    tasks.page(page.id).update.mutate({ id, patch: { calendar } })

  // The label describes the action, so it is chosen from the state before the change: a task that
  // is done now is being reopened.
  const toggleDone = (task: Task) => {
    // Hands over the visible rows as they were before the status changes. Together with
    // `keepOrder`, this keeps the ticked row in place, even where `sinkCompleted` ranks finished
    // tasks differently.
    rows.freeze(view.visible, task.id)
    rows.patch(task.id, toggledDone(task), isDone(task) ? 'reopen task' : 'complete task', {
      keepOrder: true,
    })
  }

  return (
    <>
      <RowsPageFrame rows={rows} space={space} bare={bare}>
        <RowsBody
          rows={rows}
          skeleton={<TableSkeleton />}
          empty={
            <FirstRows
              icon={TasksIcon}
              title="No tasks yet"
              description="A task is anything with an end. Give it a due date and add it to a calendar, or an estimate so Focus can time it."
              locked={locked}
              addLabel="New task"
              onAdd={gestures.toolbar.onAdd}
              onFill={rows.fill}
            />
          }
        >
          <RowsTable
            rows={rows}
            view={view}
            gestures={gestures}
            columns={TASK_COLUMNS}
            context={{ settings, today, onToggleDone: toggleDone }}
            menu={taskMenu}
            lines={subtaskLines}
            settings={settings}
            onSettings={updateSettings}
            vocabulary={{ items: settings.tags, noun: 'tags', section: 'tags' }}
            striped
            bare={bare}
            toolbar={(width) => <TaskToolbar {...view.toolbar} {...gestures.toolbar} width={width} />}
          />
        </RowsBody>
      </RowsPageFrame>

      {rows.panelRow && (
        <TaskDetailPanel
          key={ids.key(rows.panelRow.id)}
          task={rows.panelRow}
          pageId={page.id}
          settings={settings}
          locked={locked}
          onPatch={rows.patch}
          onCalendar={(link) => rows.panelRow && writeCalendar(rows.panelRow.id, link)}
          onDelete={gestures.remove}
          onClose={rows.closePanel}
        />
      )}
      {rows.all.filter(isLinked).map((task) => (
        <TaskEventSync key={ids.key(task.id)} task={task} ids={ids} />
      ))}
    </>
  )
}
