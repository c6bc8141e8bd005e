import { useLayoutEffect, type RefObject } from 'react'

/** Scrolls a box to its right end. Whatever becomes of its width, what lies at the right of the view stays there. */
function holdRight(box: HTMLElement): () => void {
  /** How much follows to the right of the view. */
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

/** Begins a box at its right end, again whenever `end` changes; without `end` it begins at the left. */
export function useEndInView(box: RefObject<HTMLElement | null>, end: string | undefined): void {
  useLayoutEffect(() => (box.current && end !== undefined ? holdRight(box.current) : undefined), [box, end])
}
