/*
 * Draws the rows of a block as a grid of inputs and turns each edit into a whole new `rows` array,
 * which `write` patches into the block. The functions from `tableEdits` build that array from the
 * rows of the current render. Each input carries its position in `data-row` and `data-column`:
 * `pick` reads it to learn which cell the menu is for, and `appendRow` searches by it for the new
 * row. When the editor is locked, the inputs are read-only, the menu is disabled, Tab adds no row
 * and the edge buttons are gone.
 */
import { Plus } from 'lucide-react'
import { useRef, useState, type KeyboardEvent, type SyntheticEvent } from 'react'
import { flushSync } from 'react-dom'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import { isComposing } from '@/lib/input/keys'
import type { MenuItem, MenuItems } from '@/lib/menu'
import type { Block } from '../../../model'
import { useEditor } from '../EditorContext'
import {
  addColumn,
  addRow,
  canRemoveColumn,
  canRemoveRow,
  columnsOf,
  removeColumn,
  removeRow,
  setCell,
  type TableRows,
} from './tableEdits'

interface Cell {
  row: number
  column: number
}

/**
 * Shown when a block has no rows: a header with two blank cells. It becomes part of the block only
 * when an edit built on it is written.
 */
const EMPTY: TableRows = [['', '']]

/**
 * Keeps a press inside the table from reaching the pointer handlers of the components around it.
 */
const stop = (event: SyntheticEvent) => event.stopPropagation()

function cellMenu(rows: TableRows, { row, column }: Cell, write: (rows: string[][]) => void): MenuItem[] {
  // Row 0 is the header, so the row number in the label equals the index: the row right below the
  // header is "row 1". Columns count from 0 and need 1 added.
  const isHeader = row === 0
  return [
    { id: 'row', label: 'Add a row below', onSelect: () => write(addRow(rows, row)) },
    { id: 'column', label: 'Add a column after', onSelect: () => write(addColumn(rows, column)) },
    {
      id: 'delete-row',
      label: isHeader ? 'The header row cannot be deleted' : `Delete row ${row}`,
      danger: !isHeader,
      separatorBefore: true,
      disabled: !canRemoveRow(rows, row),
      onSelect: () => write(removeRow(rows, row)),
    },
    {
      id: 'delete-column',
      label: `Delete column ${column + 1}`,
      danger: true,
      disabled: !canRemoveColumn(rows),
      onSelect: () => write(removeColumn(rows, column)),
    },
  ]
}

/**
 * The items of the block's own menu. They are added to the menu of a cell, since a right-click in a cell opens only
 * that one.
 */
const toCellMenu = (items: MenuItems): MenuItem[] =>
  items
    .filter((item): item is MenuItem => Boolean(item))
    .map((item, index) => ({
      ...item,
      id: `block-${item.id}`,
      separatorBefore: index === 0 || item.separatorBefore,
    }))

export function TableBlock({ block, blockItems }: { block: Block; blockItems: MenuItems }) {
  const { actions, locked } = useEditor()
  // The cell that the menu acts on. `pick` sets it in the capture phase, before bubbling handlers
  // see the same press or right-click.
  const [cell, setMenuCell] = useState<Cell>({ row: 0, column: 0 })
  const rows = block.rows?.length ? block.rows : EMPTY
  // The header decides how many inputs each row gets. A shorter row is filled up with blanks on
  // screen only, and the surplus cells of a longer row are not drawn.
  const columns = columnsOf(rows)
  const write = (next: string[][]) => actions.patch(block.id, { rows: next })
  const grid = useRef<HTMLDivElement>(null)
  /** Adds a row at the end and moves the focus into it. */
  const appendRow = () => {
    // `flushSync` has React render the new row before the next line looks for it; otherwise the
    // query could find nothing. `rows` is still the old array there, so its length is the index of
    // the new row: with rows 0 to 2, the query asks for `data-row="3"`.
    flushSync(() => write(addRow(rows)))
    grid.current?.querySelector<HTMLElement>(`[data-row="${rows.length}"]`)?.focus()
  }
  const press = (event: KeyboardEvent) => {
    const { key, shiftKey, ctrlKey, altKey, metaKey, target } = event
    // With a modifier, Tab keeps its usual meaning, such as going back with Shift. While text is
    // being composed, the key belongs to the input method.
    const isTab = key === 'Tab' && !(shiftKey || ctrlKey || altKey || metaKey || isComposing(event))
    // The last input of the last row. From every other cell, Tab moves on as usual.
    const isLast = target === grid.current?.lastElementChild?.lastElementChild
    if (!isTab || !isLast || locked) return
    // Otherwise the browser would carry out the Tab as well and move the focus on from the cell
    // that `appendRow` has just focused.
    event.preventDefault()
    appendRow()
  }
  const pick = ({ target }: SyntheticEvent) => {
    const { row, column } = (target as HTMLElement).dataset
    // The values are strings, so "0" passes the check and the first row and column count. A press
    // on an element without them keeps the previous cell.
    if (row && column) setMenuCell({ row: Number(row), column: Number(column) })
  }

  return (
    <div className="group/table relative pb-5">
      <ContextActions items={[...cellMenu(rows, cell, write), ...toCellMenu(blockItems)]} disabled={locked}>
        <div
          ref={grid}
          role="group"
          aria-label="Table"
          onKeyDown={press}
          onContextMenuCapture={pick}
          onPointerDownCapture={pick}
          onPointerDown={stop}
          className="overflow-hidden rounded-field border border-border bg-card text-[0.9em]"
        >
          {rows.map((cells, row) => (
            <div
              key={row}
              className={cx(
                'grid auto-cols-fr grid-flow-col divide-x divide-border',
                row === 0 ? 'bg-fill-2 font-medium' : 'border-t border-border',
              )}
            >
              {Array.from({ length: columns }, (_, column) => (
                <input
                  key={column}
                  // `placeCaret` focuses the first cell.
                  data-block={row + column === 0 ? block.id : undefined}
                  data-row={row}
                  data-column={column}
                  dir="auto"
                  value={cells[column] ?? ''}
                  readOnly={locked}
                  placeholder={row === 0 ? 'Column' : undefined}
                  aria-label={`Row ${row + 1}, column ${column + 1}`}
                  onChange={({ target }) => write(setCell(rows, row, column, target.value))}
                  className="h-9 min-w-0 bg-transparent px-3 outline-none focus:bg-soft-primary"
                />
              ))}
            </div>
          ))}
        </div>
      </ContextActions>
      {!locked && (
        <>
          <EdgeButton label="Add a row" onClick={appendRow} className="inset-x-0 bottom-0 h-5" />
          <EdgeButton
            label="Add a column"
            onClick={() => write(addColumn(rows))}
            className="top-0 bottom-5 left-full min-h-9 w-4 md:w-5"
          />
        </>
      )}
    </div>
  )
}

/** A button at the edge of the table, where the new row or column will appear. */
function EdgeButton({
  label,
  onClick,
  className,
}: {
  label: string
  onClick: () => void
  className: string
}) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      onClick={onClick}
      className={cx(
        'absolute grid place-items-center rounded-menu border border-dashed border-border-strong text-muted-foreground opacity-0 focus-ring transition group-hover/table:opacity-60 hover:bg-fill-2 hover:opacity-100 focus-visible:opacity-100 pointer-coarse:opacity-60',
        className,
      )}
    >
      <Plus className="size-3.5" />
    </button>
  )
}
