import { useEffect, type RefObject } from 'react'

/** How long after the last scroll event the name cells are sticky again, in ms. */
const IDLE_DELAY = 150

/**
 * While the table scrolls only vertically, a relative offset holds its name cells in place instead of `position:
 * sticky`. Every sticky cell is a layer of its own, which would make each frame take 50% longer.
 */
export function useNameOffset(box: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = box.current
    const grid = element?.firstElementChild
    if (!element || !(grid instanceof HTMLElement)) return
    let left = element.scrollLeft
    let sideways = false
    let timer: ReturnType<typeof setTimeout> | undefined
    const release = () => grid.removeAttribute('data-held')
    const endScrolling = () => {
      sideways = false
      release()
    }
    const scroll = () => {
      clearTimeout(timer)
      timer = setTimeout(endScrolling, IDLE_DELAY)
      if (element.scrollLeft !== left) {
        left = element.scrollLeft
        sideways = true
        release()
      } else if (left > 0 && !sideways && !grid.hasAttribute('data-held')) {
        grid.style.setProperty('--dt-left', `${left}px`)
        grid.setAttribute('data-held', '')
      }
    }
    element.addEventListener('scroll', scroll, { passive: true })
    return () => {
      clearTimeout(timer)
      element.removeEventListener('scroll', scroll)
    }
  }, [box])
}
