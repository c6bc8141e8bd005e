import { useEffectEvent, useLayoutEffect, type RefObject } from 'react'
import { useTabStateAccess } from '@/workspace/tabState'

const MARGIN = 8

interface GridScroll {
  /** Where the tab keeps the offset. */
  name: string
  hourHeight: number
  /** What stands at the top at first, in minutes since midnight. */
  dayStart: number
}

/** Keeps a grid's scroll offset in the tab, and begins with the working day. `--aside` is how far it went sideways. */
export function useGridScroll(
  box: RefObject<HTMLElement | null>,
  { name, hourHeight, dayStart }: GridScroll,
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
      element.style.setProperty('--aside', `${element.scrollLeft}px`)
      if (!frame) frame = requestAnimationFrame(save)
    }
    element.scrollTo({ top: read() })
    element.addEventListener('scroll', scrolled, { passive: true })
    return () => {
      element.removeEventListener('scroll', scrolled)
      cancelAnimationFrame(frame)
      if (frame) save()
    }
  }, [box, tab, name, hourHeight])
}
