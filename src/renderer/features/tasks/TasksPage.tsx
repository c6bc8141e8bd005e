import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { FirstRows } from '@/components/page/states'
import { RowsTable } from '@/components/page/rows/RowsTable'
import { useRowView } from '@/components/page/rows/useRowView'
import { useRowsPage } from '@/components/page/useRowsPage'
import { TableSkeleton } from '@/components/table/TableSkeleton'
import type { SortRule } from '@/components/table/types'
import { asDateOnly } from '@/lib/dates'
import { canonicalStatus } from '@/lib/statuses'
import { usePhone } from '@/lib/useMediaQuery'
import { useToday } from '@/lib/today'
import { TasksIcon } from '@/workspace/pageGlyphs'
import type { CalendarLink } from '@/workspace/records/types'
import { pageTableRoute } from '@/workspace/routes'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { PageProps } from '@/workspace/types'
import { tasksFromCsv, tasksToCsv } from './csv'
import { tasks } from './data'
import {
  duplicateOf,
  EMPTY_FILTERS,
  emptyTask,
  isDone,
  matchesFilters,
  matchesQuery,
  SORT_FIELDS,
  sortTasks,
  type Task,
  type TaskFilters,
} from './model'
import { TaskDetailPanel } from './panel'
import { useTaskSettings } from './settings'
import { TASK_COLUMNS } from './table/columns'
import { subtaskLines } from './table/subtaskLines'
import { taskMenu } from './table/taskMenu'
import { pointEvent, TaskEventSync } from './TaskEventSync'
import { TaskToolbar } from './toolbar'

const BY_DUE_DAY: readonly SortRule[] = [{ field: 'due', dir: 'asc' }]

const isLinked = (task: Task): task is Task & { calendar: CalendarLink } => task.calendar !== null

export function TasksPage({ page, space, bare = false }: PageProps) {
  const { settings, update: updateSettings } = useTaskSettings(page.id)
  const { openPageSettings } = usePageSettingsDialog()
  const { openPath } = useTabs()
  const today = useToday()
  const phone = usePhone()

  const rows = useRowsPage<Task>({
    page,
    records: tasks,
    name: 'tasks',
    noun: 'task',
    titleOf: ({ title }) => title,
    clearLabel: 'clear rows',
    file: {
      write: (all) => tasksToCsv(all, settings),
      read: (text) => tasksFromCsv(text, settings),
    },
    onMove(moved, pageId) {
      if (moved.calendar) pointEvent(moved.calendar, { id: moved.id, pageId })
    },
    onHandoff: (fields) => addTask('panel', fields),
  })
  const { ids, locked } = rows
  const view = useRowView<Task, TaskFilters>({
    rows,
    name: 'tasks',
    emptyFilters: EMPTY_FILTERS,
    sortFields: SORT_FIELDS,
    firstSorts: BY_DUE_DAY,
    matches: (task, text, filters) => matchesQuery(task, text) && matchesFilters(task, filters, today),
    sort: (all, rules) => sortTasks(all, rules, settings.sinkCompleted),
  })

  function addTask(where: 'row' | 'panel', fields?: Partial<Task>) {
    if (locked) return
    const task = emptyTask({ ...settings.defaults, ...fields })
    view.makeRoom(task, where === 'row')
    rows.add(task, {
      open: where === 'row' ? { column: 'name' } : 'panel',
      keepOrder: where === 'row',
      own: fields !== undefined,
      keepOnClear: fields !== undefined,
    })
  }

  const patch = (id: string, { status, dueDate, ...fields }: Partial<Task>) =>
    rows.patch(id, {
      ...fields,
      ...(status === undefined ? {} : { status: canonicalStatus(status) }),
      ...(dueDate === undefined ? {} : { dueDate: asDateOnly(dueDate) }),
    })

  const writeCalendar = (id: string, calendar: CalendarLink | null) =>
    tasks.page(page.id).update.mutate({ id, patch: { calendar } })

  const openTagSettings = () => void openPageSettings(page.id, 'tags')
  const remove = (id: string) => rows.remove(id, { ask: settings.confirmDelete })

  const toggleDone = (task: Task) => {
    const done = isDone(task)
    const subtasks = !done && settings.completeSubtasksWithTask
    rows.freeze(view.visible)
    rows.patch(
      task.id,
      (now) => ({
        status: done ? 'todo' : 'done',
        ...(subtasks ? { subtasks: now.subtasks.map((each) => ({ ...each, done: true })) } : {}),
      }),
      done ? 'reopen task' : 'complete task',
      { keepOrder: true },
    )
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
              description="A task is anything with an end. Give it a due date so the Calendar can see it, or an estimate so Focus can time it."
              locked={locked}
              addLabel="New task"
              onAdd={() => addTask('panel')}
              onFill={rows.fill}
            />
          }
        >
          <RowsTable
            rows={rows}
            view={view}
            columns={TASK_COLUMNS}
            context={{ settings, today, onToggleDone: toggleDone }}
            menu={taskMenu}
            lines={subtaskLines}
            settings={settings}
            onSettings={updateSettings}
            vocabulary={{ items: settings.tags, noun: 'tags', section: 'tags' }}
            striped
            bare={bare}
            toolbar={(width) => (
              <TaskToolbar
                {...view.toolbar}
                width={width}
                tags={settings.tags}
                onAdd={() => addTask('panel')}
                locked={locked}
                fullWidth={rows.fullWidth}
                onToggleFullWidth={bare ? undefined : rows.toggleFullWidth}
                onOpenTableTab={bare ? undefined : () => openPath(pageTableRoute(page.id), { newTab: true })}
                onOpenSettings={() => void openPageSettings(page.id)}
              />
            )}
            onAdd={() => addTask(phone ? 'panel' : 'row')}
            onDuplicate={(task) =>
              rows.create(duplicateOf(task), {
                label: 'duplicate task',
                onStored: ({ id }) => rows.scrollTo(id),
              })
            }
            onDelete={remove}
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
          onPatch={patch}
          onCalendar={(link) => {
            const task = rows.panelRow
            if (!task) return
            writeCalendar(task.id, link)
            if (!link && task.calendar) pointEvent(task.calendar, null)
          }}
          onDelete={remove}
          onClose={rows.closePanel}
          onOpenSettings={openTagSettings}
        />
      )}
      {rows.all.filter(isLinked).map((task) => (
        <TaskEventSync key={ids.key(task.id)} task={task} onUnlink={() => writeCalendar(task.id, null)} />
      ))}
    </>
  )
}
