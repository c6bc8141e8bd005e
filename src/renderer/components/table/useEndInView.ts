import { useLayoutEffect, type RefObject } from 'react'

/** Scrolls a box to its right end, and keeps its distance from there when widths change. Returns a cleanup function. */
function holdRight(box: HTMLElement): () => void {
  /** The distance from the right end, in px. */
  let rest = 0
  const room = () => box.scrollWidth - box.clientWidth
  const hold = () => {
    box.scrollLeft = room() - rest
  }
  const note = () => {
    rest = room() - box.scrollLeft
  }
  hold()
  const observer = new ResizeObserver(hold)
  for (const each of [box, box.firstElementChild]) if (each) observer.observe(each)
  box.addEventListener('scroll', note, { passive: true })
  return () => {
    observer.disconnect()
    box.removeEventListener('scroll', note)
  }
}

/** Scrolls a box to its right end at first and whenever `end` changes. Without `end`, the box starts at the left. */
export function useEndInView(box: RefObject<HTMLElement | null>, end: string | undefined): void {
  useLayoutEffect(() => (box.current && end !== undefined ? holdRight(box.current) : undefined), [box, end])
}
