import { useLayoutEffect, useState } from 'react'
import { findTarget } from './findTarget'

const SEARCH_MS = 400

/** Returns the control to which a tip points, while it is on screen. Outlines it, and scrolls it into view once. */
export function useTarget(target: string | undefined): HTMLElement | null {
  const [found, setFound] = useState<HTMLElement | null>(null)

  useLayoutEffect(() => {
    const search = () => setFound(findTarget(target))
    search()
    const timer = setInterval(search, SEARCH_MS)
    return () => clearInterval(timer)
  }, [target])

  useLayoutEffect(() => {
    if (!found) return
    found.scrollIntoView({ block: 'nearest', inline: 'nearest' })
    const { outline, outlineOffset } = found.style
    const { left, right, bottom } = found.getBoundingClientRect()
    const atEdge = Math.min(left, innerWidth - right, innerHeight - bottom) < 4
    // An outline around the control would be cut off by a parent that scrolls, or by the edge of the window.
    const inside =
      atEdge || (found.parentElement && getComputedStyle(found.parentElement).overflowX !== 'visible')
    Object.assign(found.style, {
      outline: '2px solid var(--primary)',
      outlineOffset: inside ? '-2px' : '2px',
    })
    return () => void Object.assign(found.style, { outline, outlineOffset })
  }, [found])

  return found
}
