/** The element that is being pressed. */
let pressed: Element | null = null
const waiting: (() => void)[] = []

const begin = ({ target }: MouseEvent) => {
  if (target instanceof Element) pressed = target
}
function end() {
  // A callback may add more callbacks.
  for (let run = waiting.shift(); run; run = waiting.shift()) run()
  pressed = null
}
/** For a press without a click. If there is a click, its event comes first and calls `end` itself. */
const release = () => setTimeout(end)

// On touch, the focus only moves with the mouse events after the touch, so both kinds are needed.
for (const type of ['pointerdown', 'mousedown'] as const) addEventListener(type, begin, true)
for (const type of ['pointerup', 'mouseup', 'pointercancel'] as const) addEventListener(type, release, true)
for (const type of ['click', 'auxclick', 'contextmenu', 'keydown', 'pagehide'] as const)
  addEventListener(type, end, true)

export const pressedElement = () => pressed

/**
 * Runs at once or, while a button is held down, after it is released and before its click event. For layout changes on
 * blur: they would otherwise move the pressed button away from under the pointer.
 */
export function afterPress(run: () => void): void {
  if (pressed) waiting.push(run)
  else run()
}
