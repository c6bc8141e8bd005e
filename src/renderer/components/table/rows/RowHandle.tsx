/*
 * Follows the pointer over the table and places one button beside the row it finds. Pointer events
 * on `area` go through `showAt`, which turns window coordinates into a row index with the computed
 * row positions and stores the result in `place`. `useRowDrag` takes over once the button is
 * pressed, and until it is done neither pointer moves nor scrolling change `place`.
 */
import { useEffect, useEffectEvent, useRef, useState, type RefObject } from 'react'
import { GripDots } from '@/components/ui/icons/dots'
import type { TableFrame } from './tableFrame'
import { rowAt, startOf } from './rowPlaces'
import { useRowDrag } from './useRowDrag'

/**
 * In px, with `top` measured from the top edge of `area`.
 */
interface Place {
  top: number
  height: number
}

interface RowHandleProps {
  /** The area around rows and handle. The handle is hidden when the pointer leaves it. */
  area: RefObject<HTMLElement | null>
  card: RefObject<HTMLElement | null>
  /**
   * The visible part of the table. Rows scrolled above or below it get no handle.
   */
  box: RefObject<HTMLElement | null>
  headerHeight: number
  frame: TableFrame
  label: string
  title: string
  onDragging: (id: string | null) => void
  /**
   * `after` is true if the target row was below the dragged one when the drag started.
   */
  onReorder: (draggedId: string, targetId: string, after: boolean) => void
}

/** The drag handle beside the row under the pointer or, on a touch screen, beside the row that was tapped last. */
export function RowHandle(props: RowHandleProps) {
  const { area, card, box, headerHeight, frame, label, title, onDragging, onReorder } = props
  const { scroller, renderedRowsRef } = frame
  const [place, setPlace] = useState<Place | null>(null)
  const handle = useRef<HTMLButtonElement>(null)
  // Starts outside of the window, so the first real position counts as a move.
  const pointer = useRef({ x: -1, y: -1 })
  const dragging = (id: string | null) => {
    onDragging(id)
    // The row has moved away from the handle.
    if (id === null) setPlace(null)
  }
  const { isDragging, handleProps } = useRowDrag(frame, handle, dragging, onReorder)

  const showAt = (x: number, y: number) => {
    const rows = renderedRowsRef.current
    const [around, edge, view] = [area, card, box].map((ref) => ref.current?.getBoundingClientRect())
    // Left of the card nothing changes, so the handle stays put while the pointer crosses over to
    // it.
    if (isDragging() || !rows || !around || !edge || !view || x < edge.left) return
    const top = rows.body.getBoundingClientRect().top
    // -1 under the header, below the box, and at the lines below a row, where `rowAt` finds none.
    const index = y < view.top + headerHeight || y >= view.bottom ? -1 : rowAt(rows.places, y - top)
    // With the body at 120, a row that starts at 100 and the area at 20, the handle is placed at
    // 200.
    const spot = top + startOf(rows.places, index) - around.top
    setPlace((now) => {
      if (index < 0) return null
      // Returning the same object lets React skip the render while the pointer moves within one
      // row.
      const isSamePlace = now && Math.abs(now.top - spot) < 1
      return isSamePlace ? now : { top: spot, height: rows.places.rowHeight }
    })
  }

  const hover = useEffectEvent(({ clientX: x, clientY: y, pointerType }: PointerEvent) => {
    // Scrolling also fires `pointermove` for a pointer that does not move.
    if (pointerType === 'touch' || (x === pointer.current.x && y === pointer.current.y)) return
    pointer.current = { x, y }
    showAt(x, y)
  })

  // A finger that scrolls ends with `pointercancel`, so this is a tap.
  const tap = useEffectEvent(({ clientX, clientY, pointerType }: PointerEvent) => {
    if (pointerType === 'touch') showAt(clientX, clientY)
  })

  const leave = useEffectEvent(() => {
    if (!isDragging()) setPlace(null)
  })

  useEffect(() => {
    const element = area.current
    const listening = new AbortController()
    const { signal } = listening
    element?.addEventListener('pointermove', (event) => hover(event), { signal })
    element?.addEventListener('pointerup', (event) => tap(event), { signal })
    // A lifted finger also fires `pointerleave`, right after `pointerup`, which would hide the
    // handle that the tap has just shown.
    element?.addEventListener('pointerleave', ({ pointerType }) => pointerType !== 'touch' && leave(), {
      signal,
    })
    // The handle is outside of the element that scrolls, so it would stay behind while its row
    // moves away.
    scroller?.addEventListener('scroll', () => leave(), { signal, passive: true })
    return () => listening.abort()
  }, [area, scroller])

  if (!place) return null
  return (
    <button
      ref={handle}
      type="button"
      tabIndex={-1}
      aria-label={label}
      title={title}
      className="absolute left-0.5 z-10 grid w-5 cursor-grab touch-none place-items-center rounded-menu text-muted-foreground focus-ring active:cursor-grabbing"
      style={{ top: place.top, height: place.height }}
      {...handleProps}
    >
      <GripDots className="size-4" />
    </button>
  )
}
