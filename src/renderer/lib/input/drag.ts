import { prefersMotion } from '../settings/appSettings'

/**
 * Dragging elements into a new order. The layout does not change during a drag: the dragged element and its neighbours
 * are only moved by transforms, relative to the positions measured at the start.
 */

/** How far the pointer moves before a press becomes a drag, in px. */
export const DRAG_THRESHOLD = 4
const SCALE = 1.015
const SLIDE = 160
const EDGE = 56
const MAX_SPEED = 20
const DURATION = 170
const EASING = 'cubic-bezier(0.2, 0, 0, 1)'
const MIN_DELTA = 1

type Axis = 'x' | 'y'

/** An item of the list. All its elements move together. */
export interface Block {
  id: string
  els: HTMLElement[]
  /** Leading edge and length when the drag began, in window coordinates. */
  start: number
  size: number
  /** By how much the block is shifted now, in px. */
  offset?: number | undefined
}

export interface Drag {
  blocks: Block[]
  /** The index of the dragged block. */
  from: number
  /** The index to which the block would move now. */
  to?: number | undefined
  axis: Axis
  /** The lowest index to which the block can move. Blocks before it stay in place. */
  min?: number | undefined
  el?: HTMLElement | null | undefined
}

const shiftBy = (axis: Axis, shift: number) =>
  axis === 'x' ? `translateX(${shift}px)` : `translateY(${shift}px)`

function extent(rect: DOMRect, axis: Axis): [start: number, size: number] {
  return axis === 'x' ? [rect.left, rect.width] : [rect.top, rect.height]
}

/** Moves the dragged element with the pointer and returns its shift. */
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

/**
 * The elements with the attribute `attr`. Those inside another such element belong to a list of their own, and are left
 * out.
 */
export function markedIn(container: Element, attr: string): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(`[${attr}]`)].filter((el) => {
    const outer = el.parentElement?.closest(`[${attr}]`)
    return !outer || !container.contains(outer)
  })
}

/** A block for each element with the attribute `attr`, in document order. */
export function measureBlocks(container: Element, attr: string, axis: Axis = 'y'): Block[] {
  return markedIn(container, attr).map((el) => {
    const [start, size] = extent(el.getBoundingClientRect(), axis)
    return { id: el.getAttribute(attr) ?? '', els: [el], start, size }
  })
}

/**
 * Moves the neighbours out of the way of the pointer and returns the new index of the block. If the container has
 * scrolled during the drag, the caller adds the scroller's `delta` to `pointer`.
 */
export function displaceBlocks(drag: Drag, pointer: number): number {
  const { blocks, from, axis, min = 0 } = drag
  const dragged = blocks[from]
  if (!dragged) return from
  const middle = (block: Block) => block.start + block.size / 2

  let to = from
  if (pointer < dragged.start) {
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
    const offset = back ? -dragged.size : forward ? dragged.size : 0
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

/** Removes all shifts of a drag, so that the elements are where the layout has them. */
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

/** How far a container scrolls per frame while the pointer is at `point`, in px. `min` and `max` are its edges. */
export function edgeSpeed(point: number, min: number, max: number): number {
  if (point < min + EDGE) return -Math.min(MAX_SPEED, Math.ceil((min + EDGE - point) / 3))
  if (point > max - EDGE) return Math.min(MAX_SPEED, Math.ceil((point - (max - EDGE)) / 3))
  return 0
}

export interface AutoScroller {
  to: (x: number, y: number) => void
  stop: () => void
  /** How far the container and those around it have scrolled since the scroller was created. */
  readonly delta: number
}

/**
 * Scrolls a container while the pointer is near its edge. `onTick` is called after every scroll, also by the wheel, and
 * has to update the drag. If the container extends beyond another scroll container around it, that one scrolls once the
 * inner one has reached its end.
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
  // The wheel scrolls without any movement of the pointer.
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
    // `onTick` may have stopped the scroller.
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

/** The scroll containers around an element along the axis, from the inside out. */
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

/** The position of each element with the attribute `attr`. Called before the new order is rendered. */
export function captureRects(root: Element | null | undefined, attr: string): Map<string, DOMRect> {
  const marked = root?.querySelectorAll(`[${attr}]`) ?? []
  return new Map([...marked].map((el) => [el.getAttribute(attr) ?? '', el.getBoundingClientRect()]))
}

/** Slides elements from their old positions to their new ones. Called after the new order has been rendered. */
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
