import { DayPicker } from '@/components/ui/fields/DayPicker'
import { CellPopover } from './CellPopover'
import { changesRow } from './changesRow'
import type { CellExit, FieldSpec } from '@/components/table/types'

interface DateEditorProps<Row extends object, Patch extends object> {
  field: FieldSpec<Row, Patch>
  row: Row
  onCommit: (patch: Patch) => void
  onClose: (exit: CellExit) => void
  /** Called with 1 on Tab and with -1 on Shift+Tab. */
  onMove?: ((delta: 1 | -1) => void) | undefined
}

/** Picks a day in a popover over the cell. */
export function DateEditor<Row extends object, Patch extends object>({
  field,
  row,
  onCommit,
  onClose,
  onMove,
}: DateEditorProps<Row, Patch>) {
  const current = field.read(row)
  const write = (day: string) => {
    // A field that must not be empty returns an empty patch for an empty text.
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
      onAccept={({ dataset: { day } }) => day && write(day)}
    >
      <DayPicker value={current} onPick={pick} />
    </CellPopover>
  )
}
