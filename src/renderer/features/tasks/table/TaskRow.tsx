/*
 * Renders a task as a table row, followed by its subtask rows while it is expanded. A click on an
 * editable cell selects the task and asks the table to open that cell through `onEditing`; the
 * open column then returns as the `editing` prop and brings up the editor. Edits, moves between
 * cells and the row's menu all go out through `actions`, so the row holds no state of its own.
 */
import { ArrowRightLeft, Check, Copy, ListPlus, PanelRight, Pencil, Trash2, Undo2 } from 'lucide-react'
import { memo } from 'react'
import { Cell, Row } from '@/components/table/cells/cells'
import type { VisibleColumn } from '@/components/table/columns/columns'
import type { MenuItems } from '@/lib/menu'
import { FocusIcon } from '@/workspace/pageGlyphs'
import { CellContent } from './CellContent'
import { CellEditor } from './CellEditor'
import { isChoice, isDate, isEditable } from './columns'
import { emptySubtask, isDone, type Task } from '../model'
import type { TaskSettings } from '../settings'
import { SubtaskRow } from './SubtaskRow'
import type { TaskActions } from './TaskTable'

interface TaskRowProps {
  task: Task
  columns: readonly VisibleColumn[]
  template: string
  settings: TaskSettings
  today: string
  odd: boolean
  selected: boolean
  expanded: boolean
  /** The column whose editor is open in this row. */
  editing: string | null
  locked: boolean
  /** Cells open editors. */
  canEdit: boolean
  actions: TaskActions
}

/**
 * `memo` skips rows whose props are shallowly equal. A prop built anew on each render of the table
 * would defeat it.
 */
export const TaskTableRow = memo(function TaskTableRow(props: TaskRowProps) {
  const { task, columns, template, settings, today, odd, selected, expanded, locked, canEdit, actions } =
    props
  // Keeps the order of the visible columns, which is the order in which the editor moves from cell
  // to cell. It is empty when editing is not allowed.
  const editable = columns.filter((column) => canEdit && isEditable(column))
  // Undefined closes the editor. With name, status and due date editable, moving on from status
  // opens due date; moving on from due date, or back from name, finds no column and so closes.
  const edit = (colId: string | undefined) => actions.onEditing(colId ? { rowId: task.id, colId } : null)

  return (
    <>
      <Row
        template={template}
        odd={odd}
        selected={selected}
        data-row-id={task.id}
        menu={() => taskMenu(props, () => editable.some(({ id }) => id === 'name') && edit('name'))}
        onClick={() => actions.onSelect(task)}
      >
        {columns.map((column, index) => {
          // Compares by identity, which works because `filter` keeps the same column objects.
          const opens = editable.includes(column)
          // A cell marked as open shows no editor once its column stops being editable, for
          // example when the page gets locked.
          const editing = opens && props.editing === column.id
          // A text field replaces the content of the cell. Choice and date editors are rendered in
          // addition to it, so the current value stays in the cell.
          const typed = editing && !isChoice(column) && !isDate(column)
          return (
            <Cell
              key={column.id}
              col={column}
              editing={editing}
              clickable={opens}
              quiet={isQuiet(task, column)}
              onClick={
                opens && !editing
                  ? (event) => {
                      // The row's own click handler would select the task a second time, so the
                      // click ends here and the cell does the selecting.
                      event.stopPropagation()
                      actions.onSelect(task)
                      edit(column.id)
                    }
                  : undefined
              }
            >
              {!typed && (
                <CellContent
                  column={column}
                  task={task}
                  settings={settings}
                  today={today}
                  locked={locked}
                  expanded={expanded}
                  actions={actions}
                />
              )}
              {editing && (
                <CellEditor
                  key={index}
                  column={column}
                  task={task}
                  settings={settings}
                  onPatch={(patch) => actions.onPatch(task.id, patch)}
                  onClose={() => edit(undefined)}
                  onMove={(delta) => edit(editable[editable.indexOf(column) + delta]?.id)}
                  onOpenTagSettings={actions.onOpenTagSettings}
                />
              )}
            </Cell>
          )
        })}
      </Row>
      {expanded &&
        task.subtasks.map((subtask) => (
          <SubtaskRow
            key={subtask.id}
            subtask={subtask}
            template={template}
            locked={locked}
            canEdit={canEdit}
            onToggle={() => actions.onToggleSubtask(task, subtask.id)}
            onRename={(title) => actions.onRenameSubtask(task, subtask.id, title)}
          />
        ))}
    </>
  )
})

/** On a phone only what is out of the ordinary stands under a name. */
function isQuiet(task: Task, { id }: VisibleColumn): boolean {
  // Every status but `in_progress` counts as ordinary.
  if (id === 'status') return task.status !== 'in_progress'
  // A priority no longer matters once the task is done. Other columns are never quiet.
  return id === 'priority' && isDone(task)
}

/**
 * Builds the menu of the row. `rename` does nothing when the name column cannot be edited,
 * although the entry is still listed.
 */
function taskMenu({ task, locked, expanded, actions }: TaskRowProps, rename: () => void): MenuItems {
  const done = isDone(task)
  const open = {
    id: 'open',
    label: 'Open details',
    icon: PanelRight,
    onSelect: () => actions.onOpenDetails(task),
  }
  // On a locked page just the entry that changes nothing remains.
  if (locked) return [open]
  // The list may contain `false` in place of the "Move to" entry, when there are no pages to move
  // to.
  return [
    open,
    {
      id: 'done',
      label: done ? 'Mark not done' : 'Mark done',
      icon: done ? Undo2 : Check,
      onSelect: () => actions.onToggleDone(task),
    },
    {
      id: 'focus',
      label: task.needsFocus ? 'Remove from Focus' : 'Needs focus',
      icon: FocusIcon,
      onSelect: () => actions.onPatch(task.id, { needsFocus: !task.needsFocus }),
    },
    { id: 'rename', label: 'Rename', icon: Pencil, separatorBefore: true, onSelect: rename },
    {
      id: 'subtask',
      label: 'Add a subtask',
      icon: ListPlus,
      onSelect: () => {
        // The patch replaces the whole list, so the existing subtasks have to be copied into it.
        actions.onPatch(task.id, { subtasks: [...task.subtasks, emptySubtask('New subtask')] })
        // This action toggles, so calling it on an expanded task would hide the subtask just
        // added.
        if (!expanded) actions.onToggleExpand(task.id)
      },
    },
    { id: 'duplicate', label: 'Duplicate', icon: Copy, onSelect: () => actions.onDuplicate(task) },
    actions.moveTargets.length > 0 && {
      id: 'move',
      label: 'Move to',
      icon: ArrowRightLeft,
      items: actions.moveTargets.map((target) => ({ ...target, onSelect: () => target.onSelect(task) })),
    },
    {
      id: 'delete',
      label: 'Delete task',
      icon: Trash2,
      danger: true,
      separatorBefore: true,
      onSelect: () => actions.onDelete(task.id),
    },
  ]
}
