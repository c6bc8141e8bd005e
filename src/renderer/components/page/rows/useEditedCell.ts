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
  /** Opens the editor of a cell, or closes the open one. `exit` says how it was closed. */
  editCell: (cell: CellPlace | null, exit?: CellExit) => void
}

interface OwnEditedCell extends EditedCell {
  /**
   * Opens the first editor of a new row. `opener` is the button that created it. `onDone` runs when the user leaves the
   * row with Enter or Tab.
   */
  editNew: (rowId: string, colId: string, opener: Element | null, onDone?: () => void) => void
}

interface EditedCellOptions {
  ids: RowIds
  /** Runs when an editor opens in the row. */
  thaw: (rowId: string) => void
  /** Deletes a new row if the user has entered nothing. Returns whether it was deleted. */
  dropUntouched: (id: string) => boolean
}

const LEAVE_EVENTS = ['focusin', 'pointerdown'] as const

const rowElement = (rowId: string) => document.querySelector(`[data-row-id="${CSS.escape(rowId)}"]`)
const isPressed = (rowId: string) => rowElement(rowId)?.contains(pressedElement()) ?? false

/** The table cell that is being edited. A new row is deleted if the user leaves it without any input. */
export function useEditedCell({ ids, thaw, dropUntouched }: EditedCellOptions): OwnEditedCell {
  const [cell, setCell] = useState<CellPlace | null>(null)
  const editedCell = cell && { ...cell, rowId: ids.current(cell.rowId) }
  /** The new row that the user is still filling in, and the button that created it. */
  const filling = useRef<{ key: string; opener: Element | null; onDone: (() => void) | undefined } | null>(
    null,
  )
  /** The id of that row while none of its editors is open, but the user has not left it yet. */
  const [idleRowId, setIdleRowId] = useState<string | null>(null)

  const moveOn = useEffectEvent(({ target }: Event) => {
    const rowId = ids.current(idleRowId ?? '')
    // The menu or dialog may belong to the row.
    const stays =
      rowElement(rowId)?.contains(target as Node) || (target as Element).closest('[role=menu], [role=dialog]')
    if (stays) return
    setIdleRowId(null)
    filling.current = null
    afterPress(() => dropUntouched(rowId))
  })
  useEffect(() => {
    if (idleRowId === null) return
    const move = (event: Event) => moveOn(event)
    for (const type of LEAVE_EVENTS) document.addEventListener(type, move, true)
    return () => LEAVE_EVENTS.forEach((type) => document.removeEventListener(type, move, true))
  }, [idleRowId])

  return {
    editedCell,
    editCell(next, exit = 'left') {
      setCell(next)
      if (next) thaw(next.rowId)
      const { key, opener, onDone } = filling.current ?? {}
      const isFilled = editedCell && ids.key(editedCell.rowId) === key
      // A click in the row may open its next cell.
      const isIdle = !next && isFilled && (exit === 'picked' || isPressed(editedCell.rowId))
      setIdleRowId(isIdle ? editedCell.rowId : null)
      if (next || isIdle || !isFilled) return
      afterPress(() => {
        if (!dropUntouched(editedCell.rowId) && exit === 'dismissed') return
        filling.current = null
        // If the row was left by keyboard, the button that created it gets the focus, ready for the next row.
        const byKey = document.activeElement !== document.body && !pressedElement()
        if (byKey && opener instanceof HTMLButtonElement) opener.focus()
        if (exit === 'entered') onDone?.()
      })
    },
    editNew(rowId, colId, opener, onDone) {
      filling.current = { key: ids.key(rowId), opener, onDone }
      setCell({ rowId, colId })
    },
  }
}
