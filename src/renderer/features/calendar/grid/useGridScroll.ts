import { useEffectEvent, useLayoutEffect, type RefObject } from 'react'
import { useTabStateAccess } from '@/workspace/tabState'

const MARGIN = 8

interface GridScroll {
  /** Is told as `--aside` how far the grid went sideways; in the whole grid each step would style all events anew. */
  head: RefObject<HTMLElement | null>
  /** Where the tab keeps the offset. */
  name: string
  hourHeight: number
  /** What stands at the top at first, in minutes since midnight. */
  dayStart: number
}

/** Keeps a grid's scroll offset in the tab, and begins with the working day. */
export function useGridScroll(
  box: RefObject<HTMLElement | null>,
  { head, name, hourHeight, dayStart }: GridScroll,
): void {
  const tab = useTabStateAccess()
  const read = useEffectEvent(() => {
    const stored = tab.get(name)
    return typeof stored === 'number' ? stored : Math.max(0, (dayStart / 60) * hourHeight - MARGIN)
  })

  // Before the first frame, or the grid would be seen to jump.
  useLayoutEffect(() => {
    const element = box.current
    if (!element) return
    let frame = 0
    const save = () => {
      frame = 0
      tab.set(name, Math.round(element.scrollTop))
    }
    const scrolled = () => {
      head.current?.style.setProperty('--aside', `${element.scrollLeft}px`)
      if (!frame) frame = requestAnimationFrame(save)
    }
    element.scrollTo({ top: read() })
    element.addEventListener('scroll', scrolled, { passive: true })
    return () => {
      element.removeEventListener('scroll', scrolled)
      cancelAnimationFrame(frame)
      if (frame) save()
    }
  }, [box, head, tab, name, hourHeight])
}
