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
  /** Opens the first editor of a row that `opener` has just made. `onDone` runs when Enter or Tab lead out of the row. */
  editNew: (rowId: string, colId: string, opener: Element | null, onDone?: () => void) => void
}

interface EditedCellOptions {
  ids: RowIds
  /** Runs when a cell of this row opens. */
  thaw: (rowId: string) => void
  /** Removes a new row that nobody wrote anything into, and answers whether it did. */
  dropUntouched: (id: string) => boolean
}

const WAYS_ON = ['focusin', 'pointerdown'] as const

const rowElement = (rowId: string) => document.querySelector(`[data-row-id="${CSS.escape(rowId)}"]`)
const isPressed = (rowId: string) => rowElement(rowId)?.contains(pressedElement()) ?? false

/** Which cell of the page's table is being edited. A new row goes when its cells are left with nothing written. */
export function useEditedCell({ ids, thaw, dropUntouched }: EditedCellOptions): OwnEditedCell {
  const [cell, setCell] = useState<CellPlace | null>(null)
  const editedCell = cell && { ...cell, rowId: ids.current(cell.rowId) }
  /** The new row whose cells have not been left since, and the button that made it. */
  const filling = useRef<{ key: string; opener: Element | null; onDone: (() => void) | undefined } | null>(
    null,
  )
  /** The same row while it has none of its cells open but is not left yet. */
  const [restingIn, setRestingIn] = useState<string | null>(null)

  const moveOn = useEffectEvent(({ target }: Event) => {
    const rowId = ids.current(restingIn ?? '')
    // A menu may be the row's own.
    const stays =
      rowElement(rowId)?.contains(target as Node) || (target as Element).closest('[role=menu], [role=dialog]')
    if (stays) return
    setRestingIn(null)
    filling.current = null
    afterPress(() => dropUntouched(rowId))
  })
  useEffect(() => {
    if (restingIn === null) return
    const move = (event: Event) => moveOn(event)
    for (const type of WAYS_ON) document.addEventListener(type, move, true)
    return () => WAYS_ON.forEach((type) => document.removeEventListener(type, move, true))
  }, [restingIn])

  return {
    editedCell,
    editCell(next, exit = 'left') {
      setCell(next)
      if (next) thaw(next.rowId)
      const { key, opener, onDone } = filling.current ?? {}
      const isFilled = editedCell && ids.key(editedCell.rowId) === key
      // A press on the row may be for its next cell.
      const rests = !next && isFilled && (exit === 'picked' || isPressed(editedCell.rowId))
      setRestingIn(rests ? editedCell.rowId : null)
      if (next || rests || !isFilled) return
      afterPress(() => {
        if (!dropUntouched(editedCell.rowId) && exit === 'dismissed') return
        filling.current = null
        // Left by a key: back to the button that made the row, so that the next one is a key away.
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
