import { useLayoutEffect, useState } from 'react'
import { findTarget } from './findTarget'

const SEARCH_MS = 400

/** The control that a tip speaks of, for as long as it is on screen. It comes into view once it is found. */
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
    // What scrolls would cut off a line around it, and so would the edge of the window.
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
