import { useLayoutEffect, useRef, useState } from 'react'
import type { PointerEvent } from 'react'
import { captureRects, DRAG_THRESHOLD, followPointer, playFlip, releaseFollow } from '@/lib/input/drag'
import type { Flip } from '@/lib/input/drag'
import { useTabs } from '@/workspace/tabs/TabsProvider'

const TAB_ATTR = 'data-tab-id'

interface Press {
  id: string
  el: HTMLElement
  startX: number
  /** The distance from the left edge of the tab to the press, in px. */
  grab: number
  lastX: number
  moved: boolean
}

/** Returns the new index of the dragged tab with the pointer at `x`, or null if it stays where it is. */
export function dropIndex(
  boxes: readonly { id: string; left: number; right: number }[],
  draggedId: string,
  x: number,
): number | null {
  const from = boxes.findIndex((box) => box.id === draggedId)
  const to = boxes.findIndex((box) => box.id !== draggedId && x >= box.left && x <= box.right)
  const under = boxes[to]
  if (!under) return null
  const middle = (under.left + under.right) / 2
  return (to > from ? x > middle : x < middle) ? to : null
}

/**
 * A press selects a tab. If it is dragged sideways, it moves as soon as the pointer passes a neighbour. `onChosen` is
 * called after a press without a drag.
 */
export function useTabDrag(onChosen?: () => void) {
  const { tabs, setActiveId, moveTab } = useTabs()
  const strip = useRef<HTMLDivElement>(null)
  const press = useRef<Press | null>(null)
  const flip = useRef<Flip | null>(null)
  const [draggingId, setDraggingId] = useState<string | null>(null)

  useLayoutEffect(() => {
    playFlip(strip.current, flip.current)
    flip.current = null
    const held = press.current
    if (held?.moved) followPointer(held.el, 'x', held.lastX, held.grab)
  }, [tabs])

  const onPointerDown = (id: string, event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0) return
    const el = event.currentTarget
    const { clientX } = event
    el.setPointerCapture(event.pointerId)
    const grab = clientX - el.getBoundingClientRect().left
    press.current = { id, el, startX: clientX, grab, lastX: clientX, moved: false }
    setActiveId(id)
  }

  const onPointerMove = ({ clientX }: PointerEvent<HTMLElement>) => {
    const held = press.current
    if (!held) return
    held.lastX = clientX
    if (!held.moved) {
      if (Math.abs(clientX - held.startX) < DRAG_THRESHOLD) return
      held.moved = true
      setDraggingId(held.id)
    }
    followPointer(held.el, 'x', clientX, held.grab)

    const rects = captureRects(strip.current, TAB_ATTR)
    const boxes = [...rects].map(([id, { left, right }]) => ({ id, left, right }))
    const to = dropIndex(boxes, held.id, clientX)
    if (to === null) return
    flip.current = { attr: TAB_ATTR, rects }
    moveTab(held.id, to)
  }

  const onPointerEnd = () => {
    releaseFollow(press.current?.el)
    press.current = null
    setDraggingId(null)
  }

  const tabProps = (id: string) => ({
    [TAB_ATTR]: id,
    ...(draggingId === id && { 'data-flip-skip': '' }),
    onPointerDown: (event: PointerEvent<HTMLElement>) => onPointerDown(id, event),
    onPointerMove,
    onPointerUp: () => {
      const chosen = press.current?.moved === false
      onPointerEnd()
      if (chosen) onChosen?.()
    },
    onPointerCancel: onPointerEnd,
  })

  return { strip, draggingId, tabProps }
}
