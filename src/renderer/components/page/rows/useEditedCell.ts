import { useRef, useState } from 'react'
import type { RowIds } from '@/workspace/records/ids'

export interface CellPlace {
  rowId: string
  colId: string
}

export interface EditedCell {
  /** The cell whose editor is open. */
  editedCell: CellPlace | null
  /** With `stay` a new row is still being filled in, and the keyboard goes on from the cell that was left. */
  editCell: (cell: CellPlace | null, stay?: boolean) => void
}

interface OwnEditedCell extends EditedCell {
  /** Opens the first editor of a row that was just made. */
  editNew: (rowId: string, colId: string) => void
  /** The row was just made, and its editors have not been left since. */
  isNew: (rowId: string) => boolean
}

/**
 * Which cell of the page's table is being edited. Opening or leaving an editor lets the rows take their places, unless
 * it is that of a row that is still being filled in.
 */
export function useEditedCell(ids: RowIds, thaw: () => void): OwnEditedCell {
  const [cell, setCell] = useState<CellPlace | null>(null)
  const [newId, setNewId] = useState<string | null>(null)
  const opener = useRef<Element | null>(null)
  const isNew = (id: string) => newId !== null && ids.current(id) === ids.current(newId)

  return {
    editedCell: cell && { ...cell, rowId: ids.current(cell.rowId) },
    editCell(next, stay = false) {
      setCell(next)
      if (newId !== null && (next ? isNew(next.rowId) : stay)) return
      if (next || newId === null) thaw()
      // Left by a key: back to the button that made the row, so that the next one is a key away.
      else if (document.activeElement !== document.body && opener.current instanceof HTMLElement)
        opener.current.focus()
      setNewId(null)
    },
    editNew(rowId, colId) {
      opener.current = document.activeElement
      setNewId(rowId)
      setCell({ rowId, colId })
    },
    isNew,
  }
}
