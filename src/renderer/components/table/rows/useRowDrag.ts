import { useEffect, useEffectEvent, useRef, type PointerEvent, type RefObject } from 'react'
import {
  autoScroller,
  captureRects,
  clearDisplacement,
  displaceBlocks,
  DRAG_THRESHOLD,
  followPointer,
  playFlip,
  releaseFollow,
  type AutoScroller,
  type Block,
  type Drag,
} from '@/lib/input/drag'
import { BLOCK_ATTRIBUTE, type RenderedRows, type TableFrame } from './tableFrame'
import { rowAt, sizeOf, startOf } from './rowPlaces'

/** How long a dropped row waits for the new order, in ms, before it slides back. */
const SETTLE_TIMEOUT = 600

interface RowDrag extends Drag {
  id: string
  press: number
  /** The vertical position of the pointer in the window. */
  at: number
  grab: number
  el: HTMLElement
  /** Set as soon as the press has become a drag. */
  scroller?: AutoScroller
}

/**
 * All rows in the form that `lib/input/drag` needs. Elements are looked up when they are used, since rows mount and
 * unmount while the table scrolls.
 */
function blocksOf(rendered: RenderedRows, latest: RefObject<RenderedRows | null>): Block[] {
  const top = rendered.body.getBoundingClientRect().top
  return rendered.places.ids.map((id, index) => ({
    id,
    start: top + startOf(rendered.places, index),
    size: sizeOf(rendered.places, index),
    get els() {
      const element = latest.current?.blocks.get(id)
      return element ? [element] : []
    },
  }))
}

const sameOrder = (a: readonly string[], b: readonly string[]) =>
  a === b || (a.length === b.length && a.every((id, index) => id === b[index]))

/** Moves a row and the lines below it by dragging. The handle moves with them. */
export function useRowDrag(
  { scroller, renderedRowsRef, afterRenderRef }: TableFrame,
  handleRef: RefObject<HTMLElement | null>,
  onDragging: (id: string | null) => void,
  onReorder: (draggedId: string, targetId: string, after: boolean) => void,
) {
  const drag = useRef<RowDrag | null>(null)
  /** Stops waiting for the new order after a drop. */
  const pending = useRef<(() => void) | null>(null)

  const end = () => {
    const now = drag.current
    drag.current = null
    now?.scroller?.stop()
    afterRenderRef.current = null
    releaseFollow(handleRef.current)
    if (now?.scroller) onDragging(null)
    return now
  }

  const cancelDrag = useEffectEvent(() => {
    clearDisplacement(end())
    pending.current?.()
  })
  useEffect(() => () => cancelDrag(), [])

  const apply = () => {
    const now = drag.current
    const rows = renderedRowsRef.current
    if (!now?.scroller || !rows) return
    // Keeps the row between the first and the last one: outside of them, it would make the table taller.
    const { top, bottom } = rows.body.getBoundingClientRect()
    const size = now.blocks[now.from]?.size ?? 0
    const place = Math.max(top, Math.min(now.at - now.grab, bottom - size))
    followPointer(now.el, 'y', place, 0)
    // The handle is outside of the element that scrolls, so it is moved separately.
    followPointer(handleRef.current, 'y', place, 0, undefined, 1)
    displaceBlocks(now, now.at + now.scroller.delta)
  }

  const start = (now: RowDrag, rows: RenderedRows) => {
    now.blocks = blocksOf(rows, renderedRowsRef)
    now.from = rows.places.ids.indexOf(now.id)
    now.scroller = autoScroller(scroller, 'y', apply)
    const blocks = new Map(now.blocks.map((block) => [block.id, block]))
    // Rows that scroll into view have to make room like the others.
    afterRenderRef.current = () => {
      renderedRowsRef.current?.blocks.forEach((element, id) => {
        const offset = blocks.get(id)?.offset
        if (offset && !element.style.transform) element.style.transform = `translateY(${offset}px)`
      })
    }
    onDragging(now.id)
  }

  const press = (event: PointerEvent<HTMLElement>) => {
    const rows = renderedRowsRef.current
    if (event.button !== 0 || !rows) return
    const at = event.clientY
    // Looked up again, since the row beside the handle may have been moved or deleted in the meantime.
    const id = rows.places.ids[rowAt(rows.places, at - rows.body.getBoundingClientRect().top)] ?? ''
    const el = rows.blocks.get(id)
    if (!el) return
    pending.current?.()
    const grab = at - el.getBoundingClientRect().top
    drag.current = { id, el, axis: 'y', blocks: [], from: -1, press: at, at, grab }
    event.currentTarget.setPointerCapture(event.pointerId)
  }

  const move = (event: PointerEvent<HTMLElement>) => {
    const now = drag.current
    const rows = renderedRowsRef.current
    if (!now || !rows) return
    now.at = event.clientY
    if (!now.scroller) {
      if (Math.abs(now.at - now.press) < DRAG_THRESHOLD) return
      start(now, rows)
    }
    now.scroller?.to(event.clientX, event.clientY)
    apply()
  }

  const release = () => {
    const rows = renderedRowsRef.current
    const now = end()
    const target = now?.to === undefined || now.to === now.from ? undefined : now.blocks[now.to]
    if (!now || !rows || !target) {
      clearDisplacement(now)
      return
    }
    const before = {
      attr: BLOCK_ATTRIBUTE,
      axis: 'y' as const,
      rects: captureRects(rows.body, BLOCK_ATTRIBUTE),
    }
    const settle = () => {
      clearTimeout(timer)
      pending.current = null
      afterRenderRef.current = null
      clearDisplacement(now)
      playFlip(rows.body, before)
    }
    const timer = setTimeout(settle, SETTLE_TIMEOUT)
    pending.current = settle
    afterRenderRef.current = () => {
      if (!sameOrder(rows.places.ids, renderedRowsRef.current?.places.ids ?? [])) settle()
    }
    onReorder(now.id, target.id, now.blocks.indexOf(target) > now.from)
  }

  return {
    isDragging: () => drag.current !== null,
    handleProps: {
      onPointerDown: press,
      onPointerMove: move,
      onPointerUp: release,
      onPointerCancel: release,
    },
  }
}
