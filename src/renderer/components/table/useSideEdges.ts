import { useEffect, type RefObject } from 'react'

/**
 * Marks the element around a box that scrolls sideways: `dt-scrolled` when columns are hidden at the left, `dt-more`
 * when columns are hidden at the right.
 */
export function useSideEdges(box: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = box.current
    const view = element?.parentElement
    if (!element || !view) return
    let maxScroll = 0
    const mark = () => {
      view.classList.toggle('dt-scrolled', element.scrollLeft > 0)
      view.classList.toggle('dt-more', maxScroll - element.scrollLeft > 1)
    }
    const measure = () => {
      maxScroll = element.scrollWidth - element.clientWidth
      // With `overflow: auto`, WebKit may not reserve the height of the scroll bar, and the last line would be cut off.
      element.style.overflowX = maxScroll > 0 ? 'scroll' : ''
      // Set on the fade itself: a custom property on the view would make the browser check the styles of all rows.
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
