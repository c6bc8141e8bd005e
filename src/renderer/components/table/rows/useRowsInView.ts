import { useLayoutEffect, useState, type RefObject } from 'react'
import { flushSync } from 'react-dom'

const ROW_HEIGHT = 52

interface View {
  /** Density and phone widths decide. */
  rowHeight: number
  /** The height of the scroller's view. */
  room: number
}

/** What the window has beside the rows. With a fair guess they are there at once, and not only after measuring. */
const REST = 264

/**
 * How high a row is, how much there is to see, and how many rows have been scrolled past, in whole rows, so that
 * nothing is drawn anew for every pixel.
 */
export function useRowsInView(probe: RefObject<HTMLElement | null>, scroller: HTMLElement | null) {
  const [view, setView] = useState<View>(() => ({ rowHeight: ROW_HEIGHT, room: innerHeight - REST }))
  const [passed, setPassed] = useState(0)

  useLayoutEffect(() => {
    const element = probe.current
    if (!element || !scroller) return
    let rowHeight = ROW_HEIGHT
    /** How far below the scroller's top the rows begin. */
    let margin = 0
    const count = () => Math.floor((scroller.scrollTop - margin) / rowHeight)
    const measure = () => {
      const place = element.getBoundingClientRect()
      const room = scroller.clientHeight
      rowHeight = place.height || ROW_HEIGHT
      margin = Math.round(place.top - scroller.getBoundingClientRect().top + scroller.scrollTop)
      setView((now) => (now.rowHeight === rowHeight && now.room === room ? now : { rowHeight, room }))
      setPassed(count())
    }
    // At once: what scrolls into view has to be there in the same frame.
    const scroll = () => flushSync(() => setPassed(count()))

    measure()
    const observer = new ResizeObserver(measure)
    // What stands above the rows may grow.
    for (const each of [element, scroller, scroller.firstElementChild]) if (each) observer.observe(each)
    scroller.addEventListener('scroll', scroll, { passive: true })
    return () => {
      observer.disconnect()
      scroller.removeEventListener('scroll', scroll)
    }
  }, [probe, scroller])

  return { ...view, passed }
}
