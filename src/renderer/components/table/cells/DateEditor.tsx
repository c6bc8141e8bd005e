import { DayPicker } from '@/components/ui/fields/DayPicker'
import { CellPopover } from './CellPopover'
import { changesRow } from './fieldPatch'
import type { CellExit, FieldSpec } from '@/components/table/types'

interface DateEditorProps<Row extends object, Patch extends object> {
  field: FieldSpec<Row, Patch>
  row: Row
  onCommit: (patch: Patch) => void
  onClose: (exit: CellExit) => void
  /** Tab and Shift+Tab: 1 and -1. */
  onMove?: ((delta: 1 | -1) => void) | undefined
}

/** A day, picked in a popover over the cell. */
export function DateEditor<Row extends object, Patch extends object>({
  field,
  row,
  onCommit,
  onClose,
  onMove,
}: DateEditorProps<Row, Patch>) {
  const current = field.read(row)
  const write = (day: string) => {
    // A field may refuse to be cleared, and then writes nothing.
    const patch = field.write(day, row)
    if (day !== current && changesRow(field, patch, row)) onCommit(patch)
  }
  const pick = (day: string) => {
    write(day)
    onClose('picked')
  }
  return (
    <CellPopover
      label="Pick a day"
      className="w-auto p-3"
      focus={(panel) => panel.querySelector('[data-day][tabindex="0"]')}
      onClose={() => onClose('dismissed')}
      onMove={onMove}
      onTake={({ dataset: { day } }) => day && write(day)}
    >
      <DayPicker value={current} onPick={pick} />
    </CellPopover>
  )
}
