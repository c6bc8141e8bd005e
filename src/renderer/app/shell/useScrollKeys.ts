import { useEffect } from 'react'
import { focusRegion } from '@/components/ui/layers/focusReturn'
import { isCovered } from '@/lib/input/keys'

const BY_PAGES = ['PageUp', 'PageDown']
const ALL = [...BY_PAGES, 'Home', 'End', 'ArrowUp', 'ArrowDown', ' ']

/** The sidebar and the title bar, not the header of a panel. */
const FRAME = 'nav, header:not(aside *)'

/**
 * Browsers scroll the area that has the focus. After a page has opened, the focus is still in the sidebar, in the title
 * bar or nowhere. So the first key that scrolls moves the focus to the page.
 */
export function useScrollKeys(area: HTMLElement | null): void {
  useEffect(() => {
    if (!area) return
    const onKeyDown = ({ key, defaultPrevented }: KeyboardEvent) => {
      const from = document.activeElement ?? document.body
      const keys = from === document.body ? ALL : from.closest(FRAME) ? BY_PAGES : []
      if (keys.includes(key) && !defaultPrevented && !area.contains(from) && !isCovered()) focusRegion(area)
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [area])
}
