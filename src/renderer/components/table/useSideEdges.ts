import { useEffect, type RefObject } from 'react'

/** Marks the view around a box that scrolls sideways: columns left it at the left, or more follow at the right. */
export function useSideEdges(box: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = box.current
    const view = element?.parentElement
    if (!element || !view) return
    let room = 0
    const mark = () => {
      view.classList.toggle('dt-scrolled', element.scrollLeft > 0)
      view.classList.toggle('dt-more', room - element.scrollLeft > 1)
    }
    const measure = () => {
      room = element.scrollWidth - element.clientWidth
      // WebKit may leave out the bar's height where the bar comes by itself, and the last line would not fit.
      element.style.overflowX = room > 0 ? 'scroll' : ''
      // On the fade itself: a property of the view would make the browser look through all rows for who uses it.
      const fade = view.querySelector<HTMLElement>(':scope > .dt-fade')
      if (fade) fade.style.right = `${element.offsetWidth - element.clientWidth}px`
      mark()
    }
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    if (element.firstElementChild) observer.observe(element.firstElementChild)
    element.addEventListener('scroll', mark, { passive: true })
    return () => {
      observer.disconnect()
      element.removeEventListener('scroll', mark)
    }
  }, [box])
}
