import { useLayoutEffect, useRef, useState, type RefObject } from 'react'
import { flushSync } from 'react-dom'

type Measured<Element> = [ref: RefObject<Element | null>, pixels: number]

function useMeasured<Element extends HTMLElement>(side: 'offsetWidth' | 'offsetHeight'): Measured<Element> {
  const ref = useRef<Element>(null)
  const [pixels, setPixels] = useState(0)
  useLayoutEffect(() => {
    const element = ref.current
    if (!element) return
    let last = element[side]
    setPixels(last)
    const observer = new ResizeObserver(() => {
      if (element[side] === last) return
      last = element[side]
      // Rendered synchronously, so that the layout fits the new size in the same frame.
      flushSync(() => setPixels(last))
    })
    observer.observe(element)
    return () => observer.disconnect()
  }, [side])
  return [ref, pixels]
}

/** The layout width of the element that the ref is attached to, in whole pixels; 0 until it is measured. */
export const useMeasuredWidth = <Element extends HTMLElement = HTMLDivElement>() =>
  useMeasured<Element>('offsetWidth')
export const useMeasuredHeight = <Element extends HTMLElement = HTMLDivElement>() =>
  useMeasured<Element>('offsetHeight')
