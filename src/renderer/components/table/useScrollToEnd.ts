import { useLayoutEffect, type RefObject } from 'react'

/** Scrolls a box to its right end, and keeps its distance from there when widths change. Returns a cleanup function. */
function keepAtRightEnd(box: HTMLElement): () => void {
  /** The distance from the right end, in px. */
  let distance = 0
  const maxScroll = () => box.scrollWidth - box.clientWidth
  const restore = () => {
    box.scrollLeft = maxScroll() - distance
  }
  const storeDistance = () => {
    distance = maxScroll() - box.scrollLeft
  }
  restore()
  const observer = new ResizeObserver(restore)
  for (const each of [box, box.firstElementChild]) if (each) observer.observe(each)
  box.addEventListener('scroll', storeDistance, { passive: true })
  return () => {
    observer.disconnect()
    box.removeEventListener('scroll', storeDistance)
  }
}

/** Scrolls a box to its right end at first and whenever `end` changes. Without `end`, the box starts at the left. */
export function useScrollToEnd(box: RefObject<HTMLElement | null>, end: string | undefined): void {
  useLayoutEffect(
    () => (box.current && end !== undefined ? keepAtRightEnd(box.current) : undefined),
    [box, end],
  )
}
