import { useEffect, type RefObject } from 'react'

/** Marks the view around a box that scrolls sideways: columns left it at the left, or more follow at the right. */
export function useSideEdges(box: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = box.current
    const view = element?.parentElement
    if (!element || !view) return
    const mark = () => {
      const { scrollLeft, scrollWidth, clientWidth, offsetWidth } = element
      view.classList.toggle('dt-scrolled', scrollLeft > 0)
      view.classList.toggle('dt-more', scrollWidth - clientWidth - scrollLeft > 1)
      view.style.setProperty('--dt-scrollbar', `${offsetWidth - clientWidth}px`)
    }
    mark()
    const observer = new ResizeObserver(mark)
    observer.observe(element)
    if (element.firstElementChild) observer.observe(element.firstElementChild)
    element.addEventListener('scroll', mark, { passive: true })
    return () => {
      observer.disconnect()
      element.removeEventListener('scroll', mark)
    }
  }, [box])
}
