/*
 * Chooses the editor for the open cell of a task: a list for choices, a calendar for dates and a
 * text field for the rest. Each editor turns its input into a partial task and passes it to
 * `onPatch`. Closing and moving are left to the row's callbacks, because the open cell is tracked
 * outside this component.
 */
import type { TableColumn } from '@/components/table/columns/columns'
import { ChoiceEditor } from '@/components/table/cells/ChoiceEditor'
import { DateEditor } from '@/components/table/cells/DateEditor'
import { FieldEditor } from '@/components/table/cells/FieldEditor'
import { propertyTags, withProperty } from '@/components/table/columns/properties'
import { ManageChoicesLink } from '@/components/ui/fields/ChoiceField'
import { fieldOf, isChoice, isDate } from './columns'
import { canonicalStatus, PRIORITIES, priorityMeta, STATUSES, type Task } from '../model'
import { tagMeta, type TaskSettings } from '../settings'

interface EditorProps {
  column: TableColumn
  task: Task
  settings: TaskSettings
  onPatch: (patch: Partial<Task>) => void
  onClose: () => void
  onMove: (delta: 1 | -1) => void
  onOpenTagSettings: () => void
}

export function CellEditor(props: EditorProps) {
  const { column, task, settings, onPatch, onClose, onMove } = props
  // Choices must leave before `fieldOf` is called, as its table has no entry for status, priority
  // or tags.
  if (isChoice(column)) return <TaskChoiceEditor {...props} />
  const common = { field: fieldOf(column, settings), row: task, onCommit: onPatch, onClose, onMove }
  return isDate(column) ? <DateEditor {...common} /> : <FieldEditor {...common} label={column.label} />
}

function TaskChoiceEditor({
  column,
  task,
  settings,
  onPatch,
  onClose,
  onMove,
  onOpenTagSettings,
}: EditorProps) {
  const common = { onClose, onMove }
  // The stored status goes through `canonicalStatus` before it is compared with the options, and
  // the chosen id does so again before it is written.
  if (column.id === 'status') {
    return (
      <ChoiceEditor
        {...common}
        options={STATUSES}
        selected={canonicalStatus(task.status)}
        onChoose={(id) => onPatch({ status: canonicalStatus(id) })}
      />
    )
  }
  if (column.id === 'priority') {
    return (
      <ChoiceEditor
        {...common}
        options={PRIORITIES}
        selected={priorityMeta(task.priority).id}
        onChoose={(id) => onPatch({ priority: priorityMeta(id).id })}
      />
    )
  }

  // `isChoice` lets through the built-in tags column and any property column of type `tags`. Both
  // share the editor below but are stored in different places.
  const builtIn = column.id === 'tags'
  const chosen = builtIn ? task.tags : propertyTags(task, column)
  // Clearing the built-in column stores an empty list, whereas clearing a property stores null.
  const write = (tags: string[]) =>
    onPatch(builtIn ? { tags } : withProperty(task, column, tags.length > 0 ? tags : null))
  // Choosing toggles a tag: with a and b chosen, b writes [a], while c writes [a, b, c].
  return (
    <ChoiceEditor
      {...common}
      multi
      options={settings.tags}
      selected={chosen}
      resolve={(id) => tagMeta(settings.tags, id)}
      emptyLabel="No tags yet. Add some in this page's settings."
      clearLabel="Clear tags"
      onChoose={(id) => write(chosen.includes(id) ? chosen.filter((tag) => tag !== id) : [...chosen, id])}
      onClear={() => write([])}
      footer={<ManageChoicesLink onOpenSettings={onOpenTagSettings} />}
    />
  )
}
