import { DRAG_THRESHOLD } from './drag'

const DOUBLE_CLICK_MS = 500
const PARTS = ['mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const
const BUTTON = 'button, a[href], [role=menuitem]'

interface Press {
  event: PointerEvent
  button: Element
  place: DOMRect
  /** What had the focus until then. */
  focused: Element | null
}

const isSecond = ({ event: first }: Press, event: PointerEvent) =>
  event.button === first.button &&
  event.timeStamp - first.timeStamp < DOUBLE_CLICK_MS &&
  Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY) <= DRAG_THRESHOLD

/** Whether the first click has opened something that took the focus, such as the name of a new row. */
function hasLedOn({ button, focused }: Press): boolean {
  const now = document.activeElement
  return now !== document.body && now !== focused && !button.contains(now)
}

/** Whether a button stands where the pressed one was, as that of the next line of a list does. */
function takesPlace({ button, place }: Press, other: Element): boolean {
  const { x, y, width, height } = other.getBoundingClientRect()
  const moved = [x - place.x, y - place.y, width - place.width, height - place.height]
  return !button.isConnected && moved.every((by) => Math.abs(by) < 2)
}

/**
 * Both clicks of a double one are for the button under the first. Where that has led on to something else, or has
 * brought it under the pointer, such as a question, another page or the row that it has added, the second click does
 * nothing.
 */
export function dropSecondClicks(): void {
  let first: Press | null = null
  let dropping = false
  const drop = (event: Event) => {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  const press = (event: PointerEvent) => {
    const button = event.target instanceof Element ? event.target.closest(BUTTON) : null
    const isMeant = (last: Press) =>
      button === last.button ? !hasLedOn(last) : button !== null && takesPlace(last, button)
    dropping = first !== null && isSecond(first, event) && !isMeant(first)
    if (dropping) drop(event)
    else if (!button) first = null
    else first = { event, button, place: button.getBoundingClientRect(), focused: document.activeElement }
  }
  const pass = (event: MouseEvent) => {
    // A key clicks without counting.
    if (dropping && !(event.type === 'click' && event.detail === 0)) drop(event)
  }
  addEventListener('pointerdown', press, true)
  for (const part of PARTS) addEventListener(part, pass, true)
}
