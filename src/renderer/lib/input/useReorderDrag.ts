import { useRef, useState, type MouseEvent, type PointerEvent } from 'react'
import {
  autoScroller,
  clearDisplacement,
  displaceBlocks,
  DRAG_THRESHOLD,
  followPointer,
  markedIn,
  measureBlocks,
  type AutoScroller,
  type Drag,
} from './drag'

interface Gesture extends Drag {
  id: string
  el: HTMLElement
  press: number
  /** The vertical position of the pointer in the window. */
  at: number
  grab: number
  bounds: { min: number; max: number }
  /** Only set once the press has become a drag. */
  scroller?: AutoScroller
}

const ITEM = 'data-reorder-id'

/**
 * Lets the user drag the items of a vertical list into another order. Their elements have to be in the order of
 * `items`.
 */
export function useReorderDrag<E extends HTMLElement = HTMLDivElement>(
  items: readonly { id: string }[],
  onReorder: (ids: string[]) => void,
) {
  const containerRef = useRef<E>(null)
  const gesture = useRef<Gesture | null>(null)
  /** Whether the press became a drag. It stays true after the release, so that the click that follows is ignored. */
  const moved = useRef(false)
  const [draggingId, setDraggingId] = useState<string | null>(null)

  const press = (id: string, event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0) return
    moved.current = false
    const container = containerRef.current
    const el = container && markedIn(container, ITEM).find((item) => item.getAttribute(ITEM) === id)
    if (!el) return
    gesture.current = {
      id,
      el,
      axis: 'y',
      press: event.clientY,
      at: event.clientY,
      grab: event.clientY - el.getBoundingClientRect().top,
      blocks: [],
      from: -1,
      bounds: { min: 0, max: 0 },
    }
    event.currentTarget.setPointerCapture(event.pointerId)
  }

  const apply = () => {
    const drag = gesture.current
    if (!drag?.scroller) return
    const { delta } = drag.scroller
    const { min, max } = drag.bounds
    followPointer(drag.el, 'y', drag.at, drag.grab, { min: min - delta, max: max - delta })
    displaceBlocks(drag, drag.at + delta)
  }

  const move = (event: PointerEvent<HTMLElement>) => {
    const drag = gesture.current
    const container = containerRef.current
    if (!drag || !container) return
    drag.at = event.clientY
    if (!drag.scroller) {
      if (Math.abs(event.clientY - drag.press) < DRAG_THRESHOLD) return
      drag.blocks = measureBlocks(container, ITEM)
      drag.from = drag.blocks.findIndex(({ id }) => id === drag.id)
      const [first, last] = [drag.blocks[0], drag.blocks.at(-1)]
      if (first && last) drag.bounds = { min: first.start, max: last.start + last.size }
      drag.scroller = autoScroller(container, 'y', apply)
      moved.current = true
      setDraggingId(drag.id)
    }
    // Only on touch: a mouse has a wheel to scroll with during the drag.
    if (event.pointerType === 'touch') drag.scroller.to(event.clientX, event.clientY)
    apply()
  }

  const release = () => {
    const drag = gesture.current
    gesture.current = null
    drag?.scroller?.stop()
    setDraggingId(null)
    clearDisplacement(drag)
    // A drag by touch ends without a click, so the next click must count again.
    setTimeout(() => (moved.current = false))
    if (!drag?.scroller || drag.to === undefined || drag.to === drag.from) return
    const ids = items.map(({ id }) => id)
    const at = ids.indexOf(drag.id)
    // The list may have changed during the drag.
    if (at < 0) return
    ids.splice(at, 1)
    ids.splice(drag.to, 0, drag.id)
    onReorder(ids)
  }

  const click = (event: MouseEvent<HTMLElement>) => {
    if (!moved.current) return
    event.preventDefault()
    event.stopPropagation()
  }

  return {
    containerRef,
    /** The id of the dragged item, or null. The item should get the class `lifted`. */
    draggingId,
    /** For the element of the item, which contains the handle. */
    itemProps: (id: string) => ({
      [ITEM]: id,
      'data-flip-skip': draggingId === id ? '' : undefined,
    }),
    handleProps: (id: string) => ({
      onPointerDown: (event: PointerEvent<HTMLElement>) => press(id, event),
      onPointerMove: move,
      onPointerUp: release,
      onPointerCancel: release,
      onClick: click,
      style: { touchAction: 'none' as const },
    }),
  }
}

export type HandleProps = ReturnType<ReturnType<typeof useReorderDrag>['handleProps']>
