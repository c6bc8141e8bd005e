/*
 * Shows one grip beside the hovered row and turns a press on it into a vertical drag that ends in
 * a reorder request. Hovering sets the place, a press records the row and pointer, and the first
 * move past the threshold measures the blocks and starts the scroller. From then on both pointer
 * moves and the scroller's callback run the same positioning step. The release asks the page for
 * the new order but leaves the rows displaced until that order is drawn or a timer runs out. The
 * drag and the unfinished drop live in refs, so they change without a render.
 */
import { GripVertical } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState, type PointerEvent, type RefObject } from 'react'
import {
  autoScroller,
  captureRects,
  clearDisplacement,
  displaceBlocks,
  DRAG_THRESHOLD,
  followPointer,
  playFlip,
  type AutoScroller,
  type Block,
  type Drag,
} from '@/lib/drag'
import { BLOCK, type DrawnRows, type TableFrame } from './frame'
import { rowAt, sizeOf, startOf } from './rowPlaces'

/** How long a dropped row waits for the page to write the new order before it slides back. */
const SETTLE = 600

interface Place {
  id: string
  /**
   * Measured from the top of the area, not of the window, because the button is positioned inside
   * it.
   */
  top: number
  height: number
}

interface RowDrag extends Drag {
  id: string
  /**
   * Where the pointer went down; compared with `at` to tell a drag from a click.
   */
  press: number
  /** The pointer's height in the window. */
  at: number
  /**
   * Distance from the row's top to the pointer: pressed at 210 on a row that starts at 200, it is
   * 10.
   */
  grab: number
  el: HTMLElement
  /**
   * Missing until the threshold is passed, so its presence is what marks a real drag.
   */
  scroller?: AutoScroller
}

interface RowHandleProps {
  /** The area that the pointer may cross between a row and its handle. */
  area: RefObject<HTMLElement | null>
  card: RefObject<HTMLElement | null>
  box: RefObject<HTMLElement | null>
  headerHeight: number
  frame: TableFrame
  label: string
  title: string
  onDragging: (id: string | null) => void
  onReorder: (draggedId: string, targetId: string, after: boolean) => void
}

/** All rows as the drag kit wants them. Rows come and go while the table scrolls, so elements are looked up late. */
function blocksOf(drawn: DrawnRows, current: RefObject<DrawnRows | null>): Block[] {
  // Starts are window coordinates, like the pointer's: a body at 200 and a row 80 into it give
  // 280.
  const top = drawn.body.getBoundingClientRect().top
  return drawn.places.ids.map((id, index) => ({
    id,
    start: top + startOf(drawn.places, index),
    size: sizeOf(drawn.places, index),
    // Empty for a row that is not drawn at the moment of reading.
    get els() {
      const element = current.current?.blocks.get(id)
      return element ? [element] : []
    },
  }))
}

const sameOrder = (a: readonly string[], b: readonly string[]) =>
  a === b || (a.length === b.length && a.every((id, index) => id === b[index]))

/** The grip beside the row under the pointer, and the drag that it starts. */
export function RowHandle({
  area,
  card,
  box,
  headerHeight,
  frame,
  label,
  title,
  onDragging,
  onReorder,
}: RowHandleProps) {
  const { scroller, drawnRef, afterDrawingRef } = frame
  const [place, setPlace] = useState<Place | null>(null)
  const handle = useRef<HTMLButtonElement>(null)
  const drag = useRef<RowDrag | null>(null)
  const pointer = useRef({ x: -1, y: -1 })
  const pending = useRef<(() => void) | null>(null)

  // Left of the card the last place is kept, so that the pointer can travel from the row to its
  // grip without losing it.
  const hover = useEffectEvent(({ clientX: x, clientY: y, pointerType }: globalThis.PointerEvent) => {
    const rows = drawnRef.current
    const [around, edge, view] = [area, card, box].map((ref) => ref.current?.getBoundingClientRect())
    // Scrolling reports moves of a pointer that stands still.
    if (pointerType === 'touch' || (x === pointer.current.x && y === pointer.current.y)) return
    pointer.current = { x, y }
    if (drag.current || !rows || !around || !edge || !view || x < edge.left) return
    const top = rows.body.getBoundingClientRect().top
    // Over the header or below the box the index is -1, which finds no id and so removes the grip.
    const index = y < view.top + headerHeight || y >= view.bottom ? -1 : rowAt(rows.places, y - top)
    const id = rows.places.ids[index]
    const spot = top + startOf(rows.places, index) - around.top
    // A shift of less than a pixel counts as the same place. The old object is then returned, and
    // React skips the render.
    const stands = (now: Place | null) => now !== null && now.id === id && Math.abs(now.top - spot) < 1
    setPlace((now) => {
      if (id === undefined) return null
      return stands(now) ? now : { id, top: spot, height: rows.places.rowHeight }
    })
  })

  // A running drag keeps its grip while the table scrolls or the pointer leaves the area.
  const hide = useEffectEvent(() => {
    if (!drag.current) setPlace(null)
  })

  useEffect(() => {
    const element = area.current
    if (!element) return
    const move = (event: globalThis.PointerEvent) => hover(event)
    const leave = () => hide()
    element.addEventListener('pointermove', move)
    element.addEventListener('pointerleave', leave)
    scroller?.addEventListener('scroll', leave, { passive: true })
    return () => {
      element.removeEventListener('pointermove', move)
      element.removeEventListener('pointerleave', leave)
      scroller?.removeEventListener('scroll', leave)
      // Stops scrolling and finishes a waiting drop at once, so that neither its timer nor its
      // displacement outlives this effect.
      drag.current?.scroller?.stop()
      pending.current?.()
    }
  }, [area, scroller])

  // Runs on pointer moves and while the scroller moves the table under a still pointer, so it
  // reads the last stored height instead of an event.
  const apply = () => {
    const now = drag.current
    const rows = drawnRef.current
    if (!now?.scroller || !rows) return
    // Between the first row and the last: further out the table would grow under the pointer.
    const { top, bottom } = rows.body.getBoundingClientRect()
    const shift = followPointer(now.el, 'y', now.at, now.grab, { min: top, max: bottom })
    if (handle.current) handle.current.style.transform = `translateY(${shift}px)`
    // The distance scrolled is added because the blocks were measured once, at the start of the
    // drag.
    displaceBlocks(now, now.at + now.scroller.delta)
  }

  const press = (event: PointerEvent<HTMLButtonElement>) => {
    const el = place && drawnRef.current?.blocks.get(place.id)
    if (event.button !== 0 || !el) return
    // Finishes the previous drop before the row is measured, since its displacement would falsify
    // `top` and with it `grab`.
    pending.current?.()
    const [at, top] = [event.clientY, el.getBoundingClientRect().top]
    drag.current = { id: place.id, el, axis: 'y', blocks: [], from: -1, press: at, at, grab: at - top }
    // Moves and the release keep reaching the button when the pointer is no longer over it.
    event.currentTarget.setPointerCapture(event.pointerId)
  }

  const move = (event: PointerEvent<HTMLButtonElement>) => {
    const now = drag.current
    const rows = drawnRef.current
    if (!now || !rows) return
    now.at = event.clientY
    if (!now.scroller) {
      if (Math.abs(now.at - now.press) < DRAG_THRESHOLD) return
      // Measured only now, so a plain click costs nothing. Until here `blocks` is empty and `from`
      // is -1.
      now.blocks = blocksOf(rows, drawnRef)
      now.from = rows.places.ids.indexOf(now.id)
      now.scroller = autoScroller(scroller, 'y', apply)
      // Holds the blocks themselves, so a row drawn later gets the offset its block has at that
      // time.
      const offsets = new Map(now.blocks.map((block) => [block.id, block]))
      // Rows that scroll into view stand aside like those that were there.
      afterDrawingRef.current = () => {
        drawnRef.current?.blocks.forEach((element, id) => {
          const offset = offsets.get(id)?.offset
          // Elements that already have a transform are left alone, among them rows that are
          // displaced already.
          if (offset && !element.style.transform) element.style.transform = `translateY(${offset}px)`
        })
      }
      onDragging(now.id)
    }
    now.scroller.to(event.clientX, event.clientY)
    apply()
  }

  const release = () => {
    const now = drag.current
    const rows = drawnRef.current
    // Cleared first, so later moves find no drag. A press that never became one ends at the next
    // line.
    drag.current = null
    if (!now?.scroller || !rows) return
    now.scroller.stop()
    afterDrawingRef.current = null
    if (handle.current) handle.current.style.transform = ''
    setPlace(null)
    onDragging(null)
    const target = now.to === now.from ? undefined : now.blocks[now.to ?? now.from]
    if (!target) {
      clearDisplacement(now)
      return
    }

    // Taken while the rows still stand displaced: these are the positions from which the animation
    // starts.
    const before = { attr: BLOCK, axis: 'y' as const, rects: captureRects(rows.body, BLOCK) }
    // Runs once, for whichever comes first: the new order, the timer, the next press or the
    // cleanup. Displacement is cleared before the animation, which needs the rows in their real
    // places.
    const settle = () => {
      clearTimeout(timer)
      pending.current = null
      afterDrawingRef.current = null
      clearDisplacement(now)
      playFlip(rows.body, before)
    }
    const timer = setTimeout(settle, SETTLE)
    pending.current = settle
    // Redraws in the old order are ignored. `rows` is what was drawn at the release, so any
    // difference in ids counts as the new order.
    afterDrawingRef.current = () => {
      if (!sameOrder(rows.places.ids, drawnRef.current?.places.ids ?? [])) settle()
    }
    // Moving down lands after the target, moving up before it: from 1 to 3 gives true, from 3 to 1
    // gives false.
    onReorder(now.id, target.id, (now.to ?? 0) > now.from)
  }

  if (!place) return null
  return (
    <button
      ref={handle}
      type="button"
      tabIndex={-1}
      aria-label={label}
      title={title}
      className="absolute left-0.5 z-10 grid w-5 cursor-grab touch-none place-items-center rounded-menu text-muted-foreground active:cursor-grabbing"
      style={{ top: place.top, height: place.height }}
      onPointerDown={press}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={release}
    >
      <GripVertical className="size-4" />
    </button>
  )
}
