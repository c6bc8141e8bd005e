import { useLayoutEffect, useState, type RefObject } from 'react'
import { flushSync } from 'react-dom'

const ROW_HEIGHT = 52

interface View {
  /** Depends on the density setting, and is different on phones. */
  rowHeight: number
  /** The visible height of the scroller. */
  viewHeight: number
}

/**
 * A guess of the height that everything except the rows takes, in px. It lets the first render show the right rows
 * before anything is measured.
 */
const CHROME_HEIGHT = 264

/**
 * Returns the height of a row, the visible height, and how many rows have been scrolled past. Only whole rows are
 * counted, so that the table does not render for every pixel.
 */
export function useRowsInView(probe: RefObject<HTMLElement | null>, scroller: HTMLElement | null) {
  const [view, setView] = useState<View>(() => ({
    rowHeight: ROW_HEIGHT,
    viewHeight: innerHeight - CHROME_HEIGHT,
  }))
  const [scrolledRows, setScrolledRows] = useState(0)

  useLayoutEffect(() => {
    const element = probe.current
    if (!element || !scroller) return
    let rowHeight = ROW_HEIGHT
    /** The distance from the top of the scroller's content to the first row, in px. */
    let margin = 0
    const count = () => Math.floor((scroller.scrollTop - margin) / rowHeight)
    const measure = () => {
      const place = element.getBoundingClientRect()
      const viewHeight = scroller.clientHeight
      rowHeight = place.height || ROW_HEIGHT
      margin = Math.round(place.top - scroller.getBoundingClientRect().top + scroller.scrollTop)
      setView((now) =>
        now.rowHeight === rowHeight && now.viewHeight === viewHeight ? now : { rowHeight, viewHeight },
      )
      setScrolledRows(count())
    }
    // Rendered synchronously: rows that scroll into view must be there in the same frame.
    const scroll = () => flushSync(() => setScrolledRows(count()))

    measure()
    const observer = new ResizeObserver(measure)
    // The height of the content above the rows may change.
    for (const each of [element, scroller, scroller.firstElementChild]) if (each) observer.observe(each)
    scroller.addEventListener('scroll', scroll, { passive: true })
    return () => {
      observer.disconnect()
      scroller.removeEventListener('scroll', scroll)
    }
  }, [probe, scroller])

  return { ...view, scrolledRows }
}
