/*
 * Picks the editor for a cell from the key that its column's `edit` holds: text, day, choice or,
 * when none of these is there, choices. Each editor turns the user's input into changed fields,
 * which go to `context.patch` under the row's id. Closing and moving to a neighbour are passed on
 * to the caller unchanged.
 */
import type { VisibleColumn } from '@/components/table/columns/columns'
import type { CellEdit, RowTools } from '@/components/table/columns/rowColumn'
import { ManageChoicesLink } from '@/components/ui/fields/ChoiceField'
import type { CellExit } from '@/components/table/types'
import { ChoiceEditor } from './ChoiceEditor'
import { DateEditor } from './DateEditor'
import { FieldEditor } from './FieldEditor'

interface CellEditorProps<Row extends { id: string }, Context extends RowTools<Row>> {
  edit: CellEdit<Row, Context>
  column: VisibleColumn
  row: Row
  context: Context
  /**
   * Matters for text only; the other editors do not receive it.
   */
  savesOnEscape: boolean
  onClose: (exit: CellExit) => void
  onMove: (delta: 1 | -1) => void
}

export function CellEditor<Row extends { id: string }, Context extends RowTools<Row>>(
  props: CellEditorProps<Row, Context>,
) {
  const { edit, column, row, context, savesOnEscape, onClose, onMove } = props
  const { vocabulary } = context
  const write = (fields: Partial<Row>) => context.patch(row.id, fields)
  const exitCallbacks = { onClose, onMove }

  if ('text' in edit) {
    // The field may depend on the row, so a function is called anew on each render.
    const field = typeof edit.text === 'function' ? edit.text(row, context) : edit.text
    // The column's label is only a fallback, as a placeholder of the field itself overrides it.
    const named = { placeholder: column.label, ...field }
    return (
      <FieldEditor
        {...exitCallbacks}
        field={named}
        row={row}
        label={column.label}
        savesOnEscape={savesOnEscape}
        onCommit={write}
      />
    )
  }
  if ('day' in edit) return <DateEditor {...exitCallbacks} field={edit.day} row={row} onCommit={write} />
  if ('choice' in edit) {
    const choice = typeof edit.choice === 'function' ? edit.choice(row, context) : edit.choice
    return (
      <ChoiceEditor
        {...exitCallbacks}
        options={choice.options}
        selected={choice.read(row)}
        emptyLabel={choice.empty}
        onChoose={(id) => write(choice.write(id, row))}
        footer={choice.footer}
      />
    )
  }

  const { choices } = edit
  const { noun, items } = vocabulary
  return (
    <ChoiceEditor
      {...exitCallbacks}
      multi
      options={items}
      selected={choices.read(row)}
      emptyLabel={`No ${noun} yet. Add some in this page's settings.`}
      clearLabel={`Clear ${noun}`}
      onChoose={(id) =>
        context.patch(row.id, (now) => {
          // Toggles on the row that `patch` hands in, not on the one last rendered. With a and b
          // chosen, a click on a leaves b; a click on c finds nothing to remove and appends it.
          const before = choices.read(now)
          const rest = before.filter((other) => other !== id)
          return choices.write(rest.length < before.length ? rest : [...before, id], now)
        })
      }
      onClear={() => context.patch(row.id, (now) => choices.write([], now))}
      footer={
        <ManageChoicesLink label={`Edit ${noun} in page settings`} onOpenSettings={context.openVocabulary} />
      }
    />
  )
}
