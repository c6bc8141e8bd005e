import { DRAG_THRESHOLD } from './drag'

const DOUBLE_CLICK_MS = 500
const EVENTS = ['mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const
/** Elements that count as one click target, including everything inside them. */
const TARGETS = 'button, a[href], article, [role=cell], [role=menuitem]'

interface Press {
  event: PointerEvent
  target: Element
  rect: DOMRect
  /** The element that had the focus before this press. */
  focused: Element | null
  /** When the result of this press was on screen. Known only after `finishClick`. */
  finishedAt?: number
}

/** The last press that was not dropped. */
let first: Press | null = null

/**
 * Call this when a click has done everything that a double click is meant to do, such as creating an event in the
 * calendar. The second click is then dropped, even if the same element is still under the pointer. The time for a
 * double click is counted from when the result of the first click is on screen, so this also works in a slow window.
 */
export function finishClick(): void {
  const press = first
  if (!press) return
  press.finishedAt = Infinity
  setTimeout(() => (press.finishedAt = performance.now()))
}

const targetOf = (element: Element) => element.closest(TARGETS) ?? element

const isSecond = ({ event: first, finishedAt = first.timeStamp }: Press, event: PointerEvent) =>
  event.button === first.button &&
  event.timeStamp - finishedAt < DOUBLE_CLICK_MS &&
  Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY) <= DRAG_THRESHOLD

/** Whether the first click has opened something that took the focus, such as a list or the name field of a new row. */
function hasMovedFocus({ target, focused }: Press): boolean {
  const active = document.activeElement
  return (
    target.matches(TARGETS) &&
    active !== null &&
    active !== focused &&
    !active.contains(target) &&
    !target.contains(active)
  )
}

/** Whether the first target is still under the first click, so that the second click has only just missed it. */
function isStillThere({ event, target }: Press): boolean {
  const element = document.elementFromPoint(event.clientX, event.clientY)
  return element !== null && targetOf(element) === target
}

/** Whether `other` has replaced the first target in the same place, as the button of the next list item does. */
function hasReplaced({ target, rect }: Press, other: Element): boolean {
  const { x, y, width, height } = other.getBoundingClientRect()
  const differences = [x - rect.x, y - rect.y, width - rect.width, height - rect.height]
  return !target.isConnected && differences.every((difference) => Math.abs(difference) < 2)
}

/**
 * Both clicks of a double click are meant for what was under the pointer at the first one. If the first click has put
 * something else there (a dialog, another page, a new row), the second click is dropped. A key press or a turn of the
 * wheel in between ends the double click.
 */
export function dropSecondClicks(): void {
  let isDropping = false
  const drop = (event: Event) => {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  const press = (event: PointerEvent) => {
    if (!(event.target instanceof Element)) return
    const target = targetOf(event.target)
    const isMeant = (last: Press) =>
      last.finishedAt === undefined &&
      (target === last.target ? !hasMovedFocus(last) : isStillThere(last) || hasReplaced(last, target))
    isDropping = first !== null && isSecond(first, event) && !isMeant(first)
    if (isDropping) drop(event)
    else first = { event, target, rect: target.getBoundingClientRect(), focused: document.activeElement }
  }
  const dropRest = (event: MouseEvent) => {
    // A click by keyboard has `detail` 0.
    if (isDropping && !(event.type === 'click' && event.detail === 0)) drop(event)
  }
  const end = () => (first = null)
  addEventListener('pointerdown', press, true)
  addEventListener('keydown', end, true)
  addEventListener('wheel', end, { capture: true, passive: true })
  for (const type of EVENTS) addEventListener(type, dropRest, true)
}
