/*
 * Renders the header row of a table and turns what users do to its columns into patches for
 * `onSettings`. Dragging a header and moving it from the menu both produce a new order of the
 * shown ids, which `writeOrder` passes through `orderAfter` before saving. Renaming, hiding and
 * resetting a width each patch a key of their own. The component holds no column settings itself,
 * only the id of the column being renamed, so changes show once new props arrive.
 */
import { Check } from 'lucide-react'
import { useRef, useState, type RefObject } from 'react'
import { ActionsButton, ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import { useCanConfigurePage, useCanDrag } from '@/workspace/focusMode'
import { labelsAfter, moveItem, orderAfter, stepColumn, withoutKey } from './columnEdits'
import { isNameColumn, type ColumnOverrides, type TableColumn, type VisibleColumn } from './columns'
import { headerItems } from './headerMenu'
import { RenameInput } from '@/components/table/cells/RenameInput'
import type { SortRule } from '@/components/table/types'
import { COLUMN_ATTRIBUTE, useColumnDrag } from './useColumnDrag'
import type { ColumnResize } from './useColumnResize'

interface TableHeaderProps {
  columns: readonly TableColumn[]
  visible: readonly VisibleColumn[]
  settings: Partial<ColumnOverrides>
  /**
   * Receives only the top-level keys that change. A nested record such as `columns` is passed
   * whole, including the entries of other columns.
   */
  onSettings: (patch: Partial<ColumnOverrides>) => void
  onSort: ((rules: SortRule[]) => void) | undefined
  resize: ColumnResize
  box: RefObject<HTMLElement | null>
}

export function TableHeader(props: TableHeaderProps) {
  const { columns, visible, settings, onSettings, onSort, resize, box } = props
  const canConfigure = useCanConfigurePage()
  const canDrag = useCanDrag()
  const header = useRef<HTMLDivElement>(null)
  // While this is set, no header can be dragged, and the column being renamed loses its options
  // button.
  const [renamingId, setRenamingId] = useState<string | null>(null)
  // In display order. The drag reports positions in this list, not in `columns`.
  const shown = visible.map(({ id }) => id)

  const writeOrder = (ids: readonly string[] | undefined) => {
    // Undefined stands for no new order, and nothing is written.
    if (ids) onSettings({ columnOrder: orderAfter(settings, columns, ids) })
  }
  const { draggingId, headProps } = useColumnDrag(header, box, (from, to) =>
    writeOrder(moveItem(shown, from, to)),
  )

  // Entries may be falsy, so the options button is rendered only if at least one real item
  // remains.
  const itemsOf = (column: VisibleColumn) =>
    headerItems(column, {
      canConfigure,
      onSort,
      onRename: () => setRenamingId(column.id),
      onMove: (delta) => writeOrder(stepColumn(shown, column.id, delta)),
      // Removes the stored width instead of saving another one.
      onResetWidth: () => onSettings({ columnWidths: withoutKey(settings.columnWidths, column.id) }),
      onHide: () => onSettings({ columns: { ...settings.columns, [column.id]: false } }),
    })

  // Ends the renaming first, even when it was cancelled. `RenameInput` relies on this: right after
  // closing, it looks for the menu button in the same header to focus it.
  const rename = (column: VisibleColumn, typed: string | null) => {
    setRenamingId(null)
    // Typing " Name " over "Name" writes nothing. Empty text does get through, and `labelsAfter`
    // receives it along with the default label.
    if (typed === null || typed.trim() === column.label) return
    onSettings({ columnLabels: labelsAfter(settings, column.id, column.defaultLabel, typed) })
  }

  return (
    <div ref={header} role="row" aria-rowindex={1} className="dt-header">
      {visible.map((column) => (
        <ContextActions key={column.id} items={itemsOf(column)}>
          <div
            role="columnheader"
            aria-label={column.label}
            {...{ [COLUMN_ATTRIBUTE]: column.id }}
            data-align={column.align}
            data-indent={column.indent || undefined}
            data-lit={column.highlighted || undefined}
            className={cx(
              'dt-head group',
              isNameColumn(column) && 'dt-name',
              draggingId === column.id && 'lifted',
            )}
            {...(column.fixed || column.resizeOnly || !canDrag || renamingId !== null
              ? {}
              : headProps(column.id))}
          >
            {renamingId === column.id ? (
              <RenameInput label={column.label} onClose={(typed) => rename(column, typed)} />
            ) : (
              (column.head ?? <HeaderLabel label={column.label} />)
            )}
            {!column.fixed && renamingId !== column.id && itemsOf(column).some(Boolean) && (
              <ActionsButton
                items={itemsOf(column)}
                label={`${column.label} column options`}
                align="end"
                className="dt-options"
              />
            )}
            {!column.fixed && canConfigure && (
              <span
                role="separator"
                aria-orientation="vertical"
                aria-label={`Resize ${column.label}`}
                className="dt-grip"
                {...resize.gripProps(column)}
              />
            )}
          </div>
        </ContextActions>
      ))}
    </div>
  )
}

function HeaderLabel({ label }: { label: string }) {
  // A bare check mark is drawn as an icon, with its text kept for screen readers.
  if (label !== '✓') return <span className="truncate">{label}</span>
  return (
    <>
      <Check aria-hidden className="size-3.5" />
      <span className="sr-only">{label}</span>
    </>
  )
}
