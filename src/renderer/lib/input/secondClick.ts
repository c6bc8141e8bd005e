import { DRAG_THRESHOLD } from './drag'

const DOUBLE_CLICK_MS = 500
const PARTS = ['mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const
/** What is pressed as a whole, whatever it holds by the second click. All else counts piece by piece. */
const WHOLE = 'button, a[href], article, [role=cell], [role=menuitem]'

interface Press {
  event: PointerEvent
  on: Element
  place: DOMRect
  /** What had the focus until then. */
  focused: Element | null
}

const pressedAt = (target: Element) => target.closest(WHOLE) ?? target

const isSecond = ({ event: first }: Press, event: PointerEvent) =>
  event.button === first.button &&
  event.timeStamp - first.timeStamp < DOUBLE_CLICK_MS &&
  Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY) <= DRAG_THRESHOLD

/** Whether the first click has opened something that took the focus, such as a list or the name of a new row. */
function hasLedOn({ on, focused }: Press): boolean {
  const now = document.activeElement
  return on.matches(WHOLE) && now !== null && now !== focused && !now.contains(on) && !on.contains(now)
}

/** Whether it still lies where it was pressed, and the second click has only just missed it. */
function isStillThere({ event, on }: Press): boolean {
  const now = document.elementFromPoint(event.clientX, event.clientY)
  return now !== null && pressedAt(now) === on
}

/** Whether something stands where the pressed one was, as the button of the next line of a list does. */
function takesPlace({ on, place }: Press, other: Element): boolean {
  const { x, y, width, height } = other.getBoundingClientRect()
  const moved = [x - place.x, y - place.y, width - place.width, height - place.height]
  return !on.isConnected && moved.every((by) => Math.abs(by) < 2)
}

/**
 * Both clicks of a double click are meant for what was under the pointer at the first one. Where that has led on to
 * something else, or has brought it under the pointer, such as a question, another page, the row that it has added or
 * what a dialog had covered, the second click does nothing.
 */
export function dropSecondClicks(): void {
  let first: Press | null = null
  let dropping = false
  const drop = (event: Event) => {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  const press = (event: PointerEvent) => {
    if (!(event.target instanceof Element)) return
    const on = pressedAt(event.target)
    const isMeant = (last: Press) =>
      on === last.on ? !hasLedOn(last) : isStillThere(last) || takesPlace(last, on)
    dropping = first !== null && isSecond(first, event) && !isMeant(first)
    if (dropping) drop(event)
    else first = { event, on, place: on.getBoundingClientRect(), focused: document.activeElement }
  }
  const pass = (event: MouseEvent) => {
    // A key clicks without counting.
    if (dropping && !(event.type === 'click' && event.detail === 0)) drop(event)
  }
  addEventListener('pointerdown', press, true)
  // Whoever scrolls between two clicks means what has come under the pointer.
  addEventListener('wheel', () => (first = null), { capture: true, passive: true })
  for (const part of PARTS) addEventListener(part, pass, true)
}
