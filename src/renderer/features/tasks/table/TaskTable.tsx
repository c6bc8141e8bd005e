/*
 * Connects a page of tasks to the shared data table: it supplies the columns, decides whether
 * cells can be edited, and renders each task through the memoised row. The selection, the expanded
 * tasks and the open editor are owned by the caller and passed in. They are broken down here into
 * plain values for each row, and changes travel back through `actions`.
 */
import type { ReactNode } from 'react'
import type { CellPlace } from '@/components/page/rows/useEditedCell'
import type { MoveTarget } from '@/components/page/useRowsPage'
import type { ColumnOverrides } from '@/components/table/columns/columns'
import { DataTable } from '@/components/table/DataTable'
import { TableRows } from '@/components/table/rows/TableRows'
import type { SortRule } from '@/components/table/types'
import { useStableActions } from '@/components/table/useStableActions'
import { usePhone } from '@/lib/useMediaQuery'
import { useToday } from '@/lib/today'
import { useCanEditInline } from '@/workspace/focusMode'
import type { RowIds } from '@/workspace/records/ids'
import { allColumns, SORT_BY_COLUMN } from './columns'
import type { Task } from '../model'
import { TOGGLEABLE_COLUMNS, type TaskSettings } from '../settings'
import { SUBTASK_HEIGHT } from './SubtaskRow'
import { TaskTableRow } from './TaskRow'

/** What can be done to a task from its row. */
export interface TaskActions {
  onSelect: (task: Task) => void
  onOpenDetails: (task: Task) => void
  onOpenTagSettings: () => void
  onToggleDone: (task: Task) => void
  onToggleSubtask: (task: Task, subtaskId: string) => void
  onRenameSubtask: (task: Task, subtaskId: string, title: string) => void
  onPatch: (taskId: string, patch: Partial<Task>) => void
  onDuplicate: (task: Task) => void
  onDelete: (taskId: string) => void
  onToggleExpand: (taskId: string) => void
  /**
   * Opens the editor of a cell, or closes the open one when given null.
   */
  onEditing: (cell: CellPlace | null) => void
  /**
   * The one member that is data rather than a callback. If it is empty, the row menu has no "Move
   * to" entry.
   */
  moveTargets: readonly MoveTarget<Task>[]
}

interface TaskTableProps {
  tasks: readonly Task[]
  /**
   * Supplies the list keys of the rows through `ids.key`, in place of the bare task ids.
   */
  ids: RowIds
  settings: TaskSettings
  onSettings: (patch: Partial<ColumnOverrides>) => void
  locked: boolean
  selectedId: string | null
  expandedIds: readonly string[]
  /**
   * Just the row that holds this cell is told its column; the others get null. Moving the editor
   * within a row therefore leaves this prop unchanged for the rest.
   */
  editing: CellPlace | null
  actions: TaskActions
  onAdd: () => void
  onSort: (rules: SortRule[]) => void
  onReorder: (draggedId: string, targetId: string, after: boolean) => void
  sortActive: boolean
  bare: boolean
  toolbar: (width: number) => ReactNode
  /** In place of the rows when none matches. */
  empty: ReactNode
  scrollKey: string
  reveal: { id: string } | null
}

export function TaskTable({ tasks, ids, settings, editing, actions, ...props }: TaskTableProps) {
  // These three are needed for the rows. What remains goes to `DataTable` as it is, and `locked`
  // is passed to it again by name.
  const { locked, selectedId, expandedIds, ...table } = props
  const today = useToday()
  // The rows are memoised, so handing them `actions` directly would redraw them all whenever the
  // caller builds a new object.
  const stable = useStableActions(actions)
  // On a phone a row has no room for editors; its details have.
  const phone = usePhone()
  // All three conditions must hold. `locked` is still passed to the rows separately, as toggles
  // work where inline editing is merely unavailable.
  const canEdit = useCanEditInline() && !locked && !phone
  // Used both to draw the subtasks and to reserve the height below a row. If the two answers
  // differed, the reserved height would not fit what is drawn.
  const isExpanded = ({ id }: Task) => expandedIds.includes(id)
  return (
    <DataTable
      {...table}
      columns={allColumns(settings)}
      settings={settings}
      locked={locked}
      hideableColumns={TOGGLEABLE_COLUMNS}
      sortByColumn={SORT_BY_COLUMN}
      addLabel="Add a new task"
      rowNoun="task"
      isEmpty={tasks.length === 0}
      renderBody={({ columns, template }) => (
        <TableRows
          rows={tasks}
          keyOf={({ id }) => ids.key(id)}
          heightBelow={(task) => (isExpanded(task) ? task.subtasks.length * SUBTASK_HEIGHT : 0)}
        >
          {(task, index) => (
            <TaskTableRow
              task={task}
              columns={columns}
              template={template}
              settings={settings}
              today={today}
              odd={index % 2 === 1}
              selected={task.id === selectedId}
              expanded={isExpanded(task)}
              editing={editing?.rowId === task.id ? editing.colId : null}
              locked={locked}
              canEdit={canEdit}
              actions={stable}
            />
          )}
        </TableRows>
      )}
    />
  )
}
