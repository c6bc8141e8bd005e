import { useEffectEvent, useLayoutEffect, type RefObject } from 'react'
import { useTabStateAccess } from '@/workspace/tabState'

const MARGIN = 8

interface GridScroll {
  /**
   * Gets the horizontal scroll offset as `--aside`. On the whole grid, each step would recalculate the styles of all
   * events.
   */
  head: RefObject<HTMLElement | null>
  /** The key under which the tab stores the scroll position. */
  name: string
  hourHeight: number
  /** The time at the top of the grid when there is no stored position, in minutes since midnight. */
  dayStart: number
}

/** Stores the vertical scroll position of a grid in the tab. Without one, the grid starts with the working day. */
export function useGridScroll(
  box: RefObject<HTMLElement | null>,
  { head, name, hourHeight, dayStart }: GridScroll,
): void {
  const tab = useTabStateAccess()
  const read = useEffectEvent(() => {
    const stored = tab.get(name)
    return typeof stored === 'number' ? stored : Math.max(0, (dayStart / 60) * hourHeight - MARGIN)
  })

  // Runs before the first frame. Otherwise the grid would visibly jump.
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
