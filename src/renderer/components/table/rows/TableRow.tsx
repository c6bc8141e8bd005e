/*
 * Renders a row's cells and, when it is unfolded, its lines. Which editor is open is decided
 * outside: cells ask for it through `onEdit`, and the answer comes back as `editing`. Changes to
 * lines take another path, through `change`, which rebuilds the list and sends it to `patch` as a
 * change of the whole row. The component is memoized, so props such as `context` and `columns`
 * must keep their identity, or all rows render on every scroll.
 */
import { memo } from 'react'
import { Cell, Row } from '@/components/table/cells/cells'
import { CellEditor } from '@/components/table/cells/CellEditor'
import { isNameColumn, type VisibleColumn } from '@/components/table/columns/columns'
import type { RowColumn, RowTools } from '@/components/table/columns/rowColumn'
import type { CellExit } from '@/components/table/types'
import type { MenuItems } from '@/lib/menu'
import { LineRow } from './LineRow'
import type { RowLine, RowLines } from './rowLines'

/** The context that all rows of a table share. */
export interface TableGestures<Row extends object> extends RowTools<Row> {
  /** Whether a click on a cell opens its editor. */
  canEdit: boolean
  onSelect: (row: Row) => void
  /** Opens the editor of a cell; null closes the open one. */
  onEdit: (cell: { rowId: string; colId: string } | null, exit?: CellExit) => void
  onUnfold: (id: string) => void
  /**
   * `rename` opens the editor of the name column, so a menu entry can start it.
   */
  menuOf: (row: Row, rename: () => void) => MenuItems
}

interface TableRowProps<Row extends { id: string }, Own, Line extends RowLine> {
  row: Row
  index: number
  columns: readonly VisibleColumn<RowColumn<Row, Own>>[]
  template: string
  /**
   * One object for all rows. A new one makes each of them render again.
   */
  context: Own & TableGestures<Row>
  lines?: RowLines<Row, Line> | undefined
  striped?: boolean | undefined
  selected?: boolean | undefined
  faded?: boolean | undefined
  unfolded?: boolean | undefined
  /** The row was just created, and is not removed when nothing is written into it. */
  keepUntouched?: boolean | undefined
  /** The column whose editor is open in this row. */
  editing: string | null
}

/**
 * `memo` loses the type parameters, so the export casts the result back to this type.
 */
function AnyRow<Row extends { id: string }, Own, Line extends RowLine>(props: TableRowProps<Row, Own, Line>) {
  const { row, index, columns, template, context, lines, editing } = props
  const { striped = false, selected = false, faded = false, unfolded = false, keepUntouched = false } = props
  const { noun, locked, canEdit, patch, openDetails, onSelect, onEdit, onUnfold, menuOf } = context
  // Empty if `canEdit` is false, which turns off clicks on cells, moves between editors and
  // `rename` at once.
  const editable = canEdit ? columns.filter(({ edit }) => edit) : []
  const edit = ({ id }: VisibleColumn) => onEdit({ rowId: row.id, colId: id })
  /** Opens the next or previous editor. Returns false if there is none. */
  const move = (from: VisibleColumn, delta: 1 | -1) => {
    // With editors for name, date and status, +1 from date finds status. +1 from status gives
    // index 3 and -1 from name gives -1, and neither holds a column.
    const next = editable[editable.findIndex(({ id }) => id === from.id) + delta]
    if (next) edit(next)
    return next !== undefined
  }
  const rename = () => {
    const name = editable.find(isNameColumn)
    // Does nothing if the name column is hidden or has no editor.
    if (name) edit(name)
  }
  const ownLines = lines?.read(row) ?? []
  const change = ({ id }: Line, fields: Partial<RowLine>, label: string) => {
    if (!lines) return
    const changed = (line: Line) => (line.id === id ? { ...line, ...fields } : line)
    // The lines are read again from the row that `patch` passes in, not taken from `ownLines`, so
    // the change does not depend on what this render has seen. Lines with another id are passed on
    // as the same objects.
    patch(row.id, (now) => lines.write(lines.read(now).map(changed), now), label)
  }

  return (
    <>
      <Row
        template={template}
        index={index}
        data-row-id={row.id}
        data-odd={(striped && index % 2 === 1) || undefined}
        data-faded={faded || undefined}
        aria-selected={selected}
        menu={() => menuOf(row, rename)}
        controls={{
          noun,
          openDetails: () => openDetails(row),
          lines: lines && {
            noun: lines.noun,
            count: ownLines.length,
            unfolded,
            onToggle: () => onUnfold(row.id),
          },
        }}
        onClick={() => onSelect(row)}
      >
        {columns.map((column) => {
          // Compares by identity, which works because `filter` keeps the column objects.
          const opens = editable.includes(column)
          // An open editor also disappears when the column stops being editable, even if `editing`
          // still names it. One with a `text` key replaces the content of the cell, while others
          // are rendered together with it.
          const open = opens && editing === column.id ? column.edit : undefined
          return (
            <Cell
              key={column.id}
              col={column}
              editing={open !== undefined}
              clickable={opens}
              hideOnPhone={column.hideOnPhone?.(row)}
              onMove={(delta) => move(column, delta)}
              onClick={
                opens && !open
                  ? (event) => {
                      // The click would otherwise reach the row as well and select it a second
                      // time.
                      event.stopPropagation()
                      onSelect(row)
                      edit(column)
                    }
                  : undefined
              }
            >
              {!(open && 'text' in open) && column.cell(row, context, column)}
              {open && (
                <CellEditor
                  edit={open}
                  column={column}
                  row={row}
                  context={context}
                  savesOnEscape={keepUntouched && isNameColumn(column)}
                  onClose={(exit) => onEdit(null, exit)}
                  onMove={(delta) => {
                    // After the last editor or before the first there is nothing to open, so the
                    // open one is closed, and the exit tells in which direction it was left.
                    if (!move(column, delta)) onEdit(null, delta > 0 ? 'entered' : 'left')
                  }}
                />
              )}
            </Cell>
          )
        })}
      </Row>
      {lines &&
        unfolded &&
        ownLines.map((line) => (
          <LineRow
            key={line.id}
            line={line}
            noun={lines.noun}
            height={lines.height}
            template={template}
            locked={locked}
            canEdit={canEdit && lines.canRename === true}
            before={lines.before?.(line, row)}
            after={lines.after?.(line, row)}
            onToggle={() => change(line, { done: !line.done }, `tick ${lines.noun}`)}
            onRename={(title) => change(line, { title }, `rename ${lines.noun}`)}
          />
        ))}
    </>
  )
}

/** One row of any page type, with the lines below it. */
export const TableRow = memo(AnyRow) as typeof AnyRow
