import { prefersMotion } from '../settings/appSettings'

/**
 * Dragging things into a new order. While a drag lasts nothing in the layout moves: the carried element and the
 * neighbours it displaces are shifted by transforms against positions measured when the drag began.
 */

/** Distance from the press at which it becomes a drag. */
export const DRAG_THRESHOLD = 4
const SCALE = 1.015
const SLIDE = 160
const EDGE = 56
const MAX_SPEED = 20
const DURATION = 170
const EASING = 'cubic-bezier(0.2, 0, 0, 1)'
const MIN_DELTA = 1

type Axis = 'x' | 'y'

/** One unit along the drag axis; its elements move together. */
export interface Block {
  id: string
  els: HTMLElement[]
  /** Leading edge and length when measured, in window coordinates. */
  start: number
  size: number
  /** The shift now applied. */
  offset?: number | undefined
}

export interface Drag {
  blocks: Block[]
  /** Index of the carried block. */
  from: number
  /** The target index last worked out. */
  to?: number | undefined
  axis: Axis
  /** Lowest index that the carried block may take and that may be displaced. */
  min?: number | undefined
  el?: HTMLElement | null | undefined
}

const shiftBy = (axis: Axis, shift: number) =>
  axis === 'x' ? `translateX(${shift}px)` : `translateY(${shift}px)`

function extent(rect: DOMRect, axis: Axis): [start: number, size: number] {
  return axis === 'x' ? [rect.left, rect.width] : [rect.top, rect.height]
}

/** Moves the carried element with the pointer and answers its shift. */
export function followPointer(
  el: HTMLElement | null | undefined,
  axis: Axis,
  pointer: number,
  /** Distance from the element's leading edge to the press. */
  grab: number,
  bounds?: { min: number; max: number },
  scale = SCALE,
): number {
  if (!el) return 0
  el.style.transition = 'none'
  el.style.transform = ''
  const [start, size] = extent(el.getBoundingClientRect(), axis)
  let shift = pointer - grab - start
  if (bounds) shift = Math.max(bounds.min - start, Math.min(shift, bounds.max - size - start))
  el.style.transform = `${shiftBy(axis, shift)} scale(${scale})`
  return shift
}

export function releaseFollow(el: HTMLElement | null | undefined): void {
  if (!el) return
  el.style.transform = ''
  el.style.transition = ''
}

/** The elements that carry `attr`, but for those inside another one: they belong to a list of their own. */
export function markedIn(container: Element, attr: string): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(`[${attr}]`)].filter((el) => {
    const outer = el.parentElement?.closest(`[${attr}]`)
    return !outer || !container.contains(outer)
  })
}

/** The blocks of a container's elements that carry `attr`, in document order. */
export function measureBlocks(container: Element, attr: string, axis: Axis = 'y'): Block[] {
  return markedIn(container, attr).map((el) => {
    const [start, size] = extent(el.getBoundingClientRect(), axis)
    return { id: el.getAttribute(attr) ?? '', els: [el], start, size }
  })
}

/**
 * Slides the neighbours aside for the pointer's position and answers the target index. A caller whose container
 * scrolls during the drag adds the scroller's `delta` to the pointer.
 */
export function displaceBlocks(drag: Drag, pointer: number): number {
  const { blocks, from, axis, min = 0 } = drag
  const carried = blocks[from]
  if (!carried) return from
  const middle = (block: Block) => block.start + block.size / 2

  let to = from
  if (pointer < carried.start) {
    const passed = blocks.findIndex((block, index) => index >= min && index < from && middle(block) > pointer)
    if (passed >= 0) to = passed
  } else {
    for (let index = from + 1; index < blocks.length; index += 1) {
      const block = blocks[index]
      if (block && middle(block) < pointer) to = index
    }
  }

  blocks.forEach((block, index) => {
    if (index === from) return
    const back = index > from && index <= to
    const forward = index < from && index >= to
    const offset = back ? -carried.size : forward ? carried.size : 0
    if (offset === (block.offset ?? 0)) return
    block.offset = offset
    for (const el of block.els) {
      el.style.transition = `transform ${SLIDE}ms ${EASING}`
      el.style.transform = offset ? shiftBy(axis, offset) : ''
    }
  })
  drag.to = to
  return to
}

/** Removes every shift of a drag, so that the redrawn layout takes over. */
export function clearDisplacement(drag: Drag | null | undefined): void {
  if (!drag) return
  for (const block of drag.blocks) {
    block.offset = 0
    for (const el of block.els) {
      el.style.transition = ''
      el.style.transform = ''
      el.style.zIndex = ''
    }
  }
  releaseFollow(drag.el)
}

/** Signed scroll speed in pixels per frame for a pointer between (or beyond) a container's edges. */
export function edgeSpeed(point: number, min: number, max: number): number {
  if (point < min + EDGE) return -Math.min(MAX_SPEED, Math.ceil((min + EDGE - point) / 3))
  if (point > max - EDGE) return Math.min(MAX_SPEED, Math.ceil((point - (max - EDGE)) / 3))
  return 0
}

export interface AutoScroller {
  to: (x: number, y: number) => void
  stop: () => void
  /** How far everything has scrolled since the scroller was made. */
  readonly delta: number
}

/**
 * Scrolls a container while the pointer is near its edge; `onTick` applies the drag to the new scroll position, also
 * when the wheel has turned. Where the container reaches out of a box that scrolls itself, that one follows when the
 * container has come to its end.
 */
export function autoScroller(
  el: HTMLElement | null | undefined,
  axis: Axis,
  onTick?: () => void,
): AutoScroller {
  const key = axis === 'x' ? 'scrollLeft' : 'scrollTop'
  const boxes = el ? [el, ...scrollersAround(el, axis)] : []
  const position = () => boxes.reduce((sum, box) => sum + box[key], 0)
  const first = position()
  let speed = 0
  let frame = 0
  // A wheel turns without a move of the pointer.
  const scrolled = ({ target }: Event) => {
    if (boxes.some((box) => box === target)) onTick?.()
  }
  document.addEventListener('scroll', scrolled, { capture: true, passive: true })

  const edges = () =>
    boxes.map((box) => {
      const [start, size] = extent(box.getBoundingClientRect(), axis)
      return { box, start, end: start + size }
    })
  const tick = () => {
    frame = 0
    const [own, ...outer] = edges()
    if (!own || !speed) return
    const reaching = outer.filter(({ start, end }) => (speed < 0 ? own.start < start : own.end > end))
    const moved = [own, ...reaching].some(({ box }) => {
      const before = box[key]
      box[key] = before + speed
      return box[key] !== before
    })
    if (!moved) return
    onTick?.()
    // The caller may have stopped the scroller just now.
    if (speed) frame = requestAnimationFrame(tick)
  }

  return {
    to(x, y) {
      if (!el) return
      const seen = edges()
      const start = Math.max(...seen.map((edge) => edge.start))
      const end = Math.min(...seen.map((edge) => edge.end))
      speed = edgeSpeed(axis === 'x' ? x : y, start, end)
      if (speed && !frame) frame = requestAnimationFrame(tick)
    },
    stop() {
      document.removeEventListener('scroll', scrolled, { capture: true })
      cancelAnimationFrame(frame)
      frame = 0
      speed = 0
    },
    get delta() {
      return position() - first
    },
  }
}

/** The boxes around an element that scroll along the axis, from the inside out. */
export function scrollersAround(el: Element, axis: Axis): HTMLElement[] {
  const boxes: HTMLElement[] = []
  for (let box = el.parentElement; box; box = box.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(box)
    if (/auto|scroll/.test(axis === 'x' ? overflowX : overflowY)) boxes.push(box)
  }
  return boxes
}

export interface Flip {
  attr: string
  rects: Map<string, DOMRect>
  axis?: Axis | undefined
}

/** Where each marked element is now; taken just before a new order is written. */
export function captureRects(root: Element | null | undefined, attr: string): Map<string, DOMRect> {
  const marked = root?.querySelectorAll(`[${attr}]`) ?? []
  return new Map([...marked].map((el) => [el.getAttribute(attr) ?? '', el.getBoundingClientRect()]))
}

/** Lets elements slide from their old places to their new ones; called once the new order has been laid out. */
export function playFlip(root: Element | null | undefined, before: Flip | null | undefined): void {
  if (!root || !before || !prefersMotion()) return
  const { attr, rects, axis = 'x' } = before
  for (const el of root.querySelectorAll(`[${attr}]`)) {
    const old = rects.get(el.getAttribute(attr) ?? '')
    if (!old || el.hasAttribute('data-flip-skip')) continue
    const distance = extent(old, axis)[0] - extent(el.getBoundingClientRect(), axis)[0]
    if (Math.abs(distance) < MIN_DELTA) continue
    el.animate([{ transform: shiftBy(axis, distance) }, { transform: 'none' }], {
      duration: DURATION,
      easing: EASING,
    })
  }
}
