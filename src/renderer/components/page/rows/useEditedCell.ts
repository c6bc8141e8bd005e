import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { CellExit } from '@/components/table/types'
import { afterPress, pressedElement } from '@/lib/input/press'
import type { RowIds } from '@/workspace/records/ids'

interface CellPlace {
  rowId: string
  colId: string
}

export interface EditedCell {
  /** The cell whose editor is open. */
  editedCell: CellPlace | null
  /** Opens an editor, or closes the open one. After a panel the keyboard goes on from the cell. */
  editCell: (cell: CellPlace | null, exit?: CellExit) => void
}

interface OwnEditedCell extends EditedCell {
  /** Opens the first editor of a row that `opener` has just made. */
  editNew: (rowId: string, colId: string, opener: Element | null) => void
}

interface EditedCellOptions {
  ids: RowIds
  /** Runs when a cell of this row opens. */
  thaw: (rowId: string) => void
  /** Removes a new row that nobody wrote anything into, and answers whether it did. */
  dropUntouched: (id: string) => boolean
}

const rowElement = (rowId: string) => document.querySelector(`[data-row-id="${CSS.escape(rowId)}"]`)
const isPressed = (rowId: string) => rowElement(rowId)?.contains(pressedElement()) ?? false

/** Which cell of the page's table is being edited. A new row goes when its cells are left with nothing written. */
export function useEditedCell({ ids, thaw, dropUntouched }: EditedCellOptions): OwnEditedCell {
  const [cell, setCell] = useState<CellPlace | null>(null)
  const editedCell = cell && { ...cell, rowId: ids.current(cell.rowId) }
  /** The new row whose cells have not been left since, and the button that made it. */
  const filling = useRef<{ key: string; opener: Element | null } | null>(null)
  /** The same row while the keyboard rests on a cell in which something was picked. */
  const [restingIn, setRestingIn] = useState<string | null>(null)

  const moveFocus = useEffectEvent(({ target, relatedTarget }: FocusEvent) => {
    const rowId = ids.current(restingIn ?? '')
    const row = rowElement(rowId)
    const leaves = row?.contains(target as Node) && !row.contains(relatedTarget as Node | null)
    // Another window may have the keyboard for a while.
    if (!leaves || cell || isPressed(rowId) || document.activeElement === target) return
    setRestingIn(null)
    filling.current = null
    afterPress(() => dropUntouched(rowId))
  })
  useEffect(() => {
    if (restingIn === null) return
    const move = (event: FocusEvent) => moveFocus(event)
    document.addEventListener('focusout', move)
    return () => document.removeEventListener('focusout', move)
  }, [restingIn])

  return {
    editedCell,
    editCell(next, exit = 'left') {
      setCell(next)
      if (next) thaw(next.rowId)
      const { key, opener } = filling.current ?? {}
      const isFilled = editedCell && ids.key(editedCell.rowId) === key
      setRestingIn(!next && isFilled && exit === 'picked' ? editedCell.rowId : null)
      if (next || exit === 'picked' || !isFilled) return
      // The press may be for the next cell of the row.
      if (isPressed(editedCell.rowId)) return
      afterPress(() => {
        if (!dropUntouched(editedCell.rowId) && exit === 'dismissed') return
        filling.current = null
        // Left by a key: back to the button that made the row, so that the next one is a key away.
        const byKey = document.activeElement !== document.body && !pressedElement()
        if (byKey && opener instanceof HTMLElement) opener.focus()
      })
    },
    editNew(rowId, colId, opener) {
      filling.current = { key: ids.key(rowId), opener }
      setCell({ rowId, colId })
    },
  }
}
