import type { CSSProperties, KeyboardEvent, PointerEvent, RefObject } from 'react'
import { useRef } from 'react'
import { useTabState } from '@/workspace/tabState'

/** The default width, and the most that a panel takes away from the page. */
const PANEL_WIDTH = 352
const MIN = 300
const MAX = 640
const KEY_STEP = 16

const clampPanelWidth = (px: number) => Math.min(MAX, Math.max(MIN, Math.round(px)))

/** A wider panel covers a part of the page instead of making it narrower. */
export const panelStyle = (width: number): CSSProperties => ({
  width,
  marginLeft: Math.min(0, PANEL_WIDTH - width),
})

/** The width that all panels of one type share in a tab, and the props of the handle that changes it. */
export function usePanelWidth(name: string, panel: RefObject<HTMLElement | null>) {
  const [width, setWidth] = useTabState(`${name}:panel-width`, PANEL_WIDTH)
  const drag = useRef<{ right: number; width: number } | null>(null)

  // While the user drags the handle, only the style of the element changes, so nothing is rendered again.
  const resize = (px: number) => {
    const { width: next, marginLeft } = panelStyle(px)
    if (panel.current)
      Object.assign(panel.current.style, { width: `${next}px`, marginLeft: `${marginLeft}px` })
  }
  const press = (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0 || !panel.current) return
    event.preventDefault()
    event.currentTarget.setPointerCapture(event.pointerId)
    drag.current = { right: panel.current.getBoundingClientRect().right, width }
  }
  const move = (event: PointerEvent) => {
    if (!drag.current) return
    drag.current.width = clampPanelWidth(drag.current.right - event.clientX)
    resize(drag.current.width)
  }
  const release = () => {
    if (drag.current) setWidth(drag.current.width)
    drag.current = null
  }
  const step = (event: KeyboardEvent) => {
    const by = { ArrowLeft: KEY_STEP, ArrowRight: -KEY_STEP }[event.key]
    if (!by) return
    event.preventDefault()
    setWidth(clampPanelWidth(width + by))
  }

  return {
    width,
    handle: {
      role: 'separator',
      tabIndex: 0,
      'aria-label': 'Resize panel',
      'aria-orientation': 'vertical',
      'aria-valuenow': width,
      'aria-valuemin': MIN,
      'aria-valuemax': MAX,
      onPointerDown: press,
      onPointerMove: move,
      onPointerUp: release,
      onPointerCancel: release,
      onLostPointerCapture: release,
      onDoubleClick: () => setWidth(PANEL_WIDTH),
      onKeyDown: step,
    } as const,
  }
}
