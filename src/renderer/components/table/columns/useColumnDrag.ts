/*
 * Lets the user drag a header sideways to reorder columns. Pressing records the start in a ref,
 * moving past a threshold measures the headers and starts the scroller, and releasing undoes the
 * visual changes and reports the move. The order itself is left to `onMove`. Pointer positions
 * stay in the ref, and only the id of the dragged column is state, so moving the pointer does not
 * render the table each time.
 */
import { useRef, useState, type PointerEvent, type RefObject } from 'react'
import {
  autoScroller,
  clearDisplacement,
  displaceBlocks,
  DRAG_THRESHOLD,
  followPointer,
  measureBlocks,
  type AutoScroller,
  type Drag,
} from '@/lib/input/drag'

/**
 * The header cells need this attribute with their column's id, since the blocks are measured and
 * found by it.
 */
export const COLUMN_ATTRIBUTE = 'data-column-id'

interface ColumnDrag extends Drag {
  id: string
  press: number
  at: number
  /**
   * The distance from the header's left edge to the pointer: pressing at 130 on a header that
   * starts at 100 gives 30.
   */
  grab: number
  /**
   * Missing until the threshold is passed, so it also tells a drag from a mere press.
   */
  scroller?: AutoScroller
}

/**
 * Moves columns by dragging their headers. `onMove` gets indexes among the visible columns, never 0, the leading one.
 */
export function useColumnDrag(
  header: RefObject<HTMLElement | null>,
  box: RefObject<HTMLElement | null>,
  onMove: (from: number, to: number) => void,
) {
  const [draggingId, setDraggingId] = useState<string | null>(null)
  const drag = useRef<ColumnDrag | null>(null)

  // Runs after pointer moves and as the scroller's callback, so it takes the last pointer position
  // from the ref instead of an event.
  const apply = () => {
    const now = drag.current
    if (!now?.scroller) return
    followPointer(now.el, 'x', now.at, now.grab)
    displaceBlocks(now, now.at + now.scroller.delta)
  }

  const move = (event: PointerEvent<HTMLElement>) => {
    const now = drag.current
    const row = header.current
    if (!now || !row) return
    now.at = event.clientX
    if (!now.scroller) {
      // Measured from the press, so a slightly shaky click does not become a drag.
      if (Math.abs(now.at - now.press) < DRAG_THRESHOLD) return
      // Turns off the sticky header of the name column, which would be measured at the edge instead of in its place.
      row.setAttribute('data-dragging', '')
      now.blocks = measureBlocks(row, COLUMN_ATTRIBUTE, 'x')
      now.from = now.blocks.findIndex(({ id }) => id === now.id)
      now.scroller = autoScroller(box.current, 'x', apply)
      setDraggingId(now.id)
    }
    now.scroller.to(event.clientX, event.clientY)
    apply()
  }

  const release = () => {
    const now = drag.current
    // Cleared first, so that a further pointer event finds no drag and `onMove` is not called
    // twice.
    drag.current = null
    if (!now?.scroller) return
    now.scroller.stop()
    header.current?.removeAttribute('data-dragging')
    clearDisplacement(now)
    setDraggingId(null)
    if (now.to !== undefined && now.to !== now.from) onMove(now.from, now.to)
  }

  const headProps = (id: string) => ({
    onPointerDown: (event: PointerEvent<HTMLElement>) => {
      if (event.button !== 0) return
      const el = event.currentTarget
      const at = event.clientX
      const grab = at - el.getBoundingClientRect().left
      drag.current = { id, el, axis: 'x', min: 1, blocks: [], from: -1, press: at, at, grab }
      // Keeps the pointer's events coming to this header after the pointer has left it.
      el.setPointerCapture(event.pointerId)
    },
    onPointerMove: move,
    onPointerUp: release,
    onPointerCancel: release,
  })

  return { draggingId, headProps }
}
