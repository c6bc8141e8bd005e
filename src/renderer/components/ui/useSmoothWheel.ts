import { useEffect, useSyncExternalStore, type RefObject } from 'react'
import { getSettings, prefersMotion, subscribeSettings } from '@/lib/settings/appSettings'

/** Touchpads send smaller steps than this; they scroll smoothly by themselves. */
const WHEEL_NOTCH = 30
const LINE = 16

/** How long the easing after one wheel step takes, in ms. */
const DURATION = 300

/** Eases wheel scrolling in a scrollable element, if the user has turned on smooth scrolling. */
export function useSmoothWheel(ref: RefObject<HTMLElement | null>): void {
  const { smoothScroll } = useSyncExternalStore(subscribeSettings, getSettings)
  useEffect(() => {
    const element = ref.current
    return element && smoothScroll ? easeWheel(element) : undefined
  }, [ref, smoothScroll])
}

function stepOf({ deltaMode, deltaY }: WheelEvent, element: HTMLElement): number {
  if (deltaMode === WheelEvent.DOM_DELTA_LINE) return deltaY * LINE
  if (deltaMode === WheelEvent.DOM_DELTA_PAGE) return deltaY * element.clientHeight
  return Math.abs(deltaY) < WHEEL_NOTCH ? 0 : deltaY
}

function easeWheel(element: HTMLElement): () => void {
  let run: { from: number; to: number; since: number } | null = null
  let frame = 0

  const stop = () => {
    cancelAnimationFrame(frame)
    frame = 0
    run = null
  }
  const animate = () => {
    if (!run) return
    const t = Math.min(1, (performance.now() - run.since) / DURATION)
    element.scrollTop = run.from + (run.to - run.from) * (1 - (1 - t) ** 4)
    if (t < 1) frame = requestAnimationFrame(animate)
    else stop()
  }
  const onWheel = (event: WheelEvent) => {
    if (event.ctrlKey || document.hidden || event.defaultPrevented || !prefersMotion()) return
    const step = stepOf(event, element)
    const maxTop = element.scrollHeight - element.clientHeight
    const start = run?.to ?? element.scrollTop
    const to = Math.min(maxTop, Math.max(0, start + step))
    // At its end the element leaves the event to the scroll container around it.
    if (step === 0 || maxTop <= 0 || Math.abs(to - start) < 1) return
    event.preventDefault()
    run = { from: element.scrollTop, to, since: performance.now() }
    frame ||= requestAnimationFrame(animate)
  }

  element.addEventListener('wheel', onWheel, { passive: false })
  element.addEventListener('pointerdown', stop)
  return () => {
    stop()
    element.removeEventListener('wheel', onWheel)
    element.removeEventListener('pointerdown', stop)
  }
}
