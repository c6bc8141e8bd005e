import { DRAG_THRESHOLD } from '@/lib/input/drag'

const DOUBLE_CLICK_MS = 500
const PARTS = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const

/**
 * Keeps the second click of a double one from whatever lies under the pointer by then: the first one has opened the
 * panel, which moves the grid.
 */
export function dropSecondClick({ clientX, clientY }: PointerEvent): void {
  const listening = new AbortController()
  const drop = (event: MouseEvent) => {
    const far = Math.max(Math.abs(event.clientX - clientX), Math.abs(event.clientY - clientY))
    // A key clicks without a place.
    if (far > DRAG_THRESHOLD || (event.type === 'click' && event.detail === 0)) return
    event.preventDefault()
    event.stopPropagation()
  }
  for (const part of PARTS) window.addEventListener(part, drop, { capture: true, signal: listening.signal })
  setTimeout(() => listening.abort(), DOUBLE_CLICK_MS)
}
