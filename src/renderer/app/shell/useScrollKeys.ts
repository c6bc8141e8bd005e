import { useEffect } from 'react'
import { isCovered } from '@/lib/input/keys'

const BY_PAGES = ['PageUp', 'PageDown']
const ALL = [...BY_PAGES, 'Home', 'End', 'ArrowUp', 'ArrowDown', ' ']

/** The sidebar and the title bar, not the header of a panel. */
const FRAME = 'nav, header:not(aside *)'

/**
 * Browsers scroll what has the focus. Whoever has just opened a page is still in the sidebar, in the title bar or
 * nowhere, so the first key that scrolls takes the focus to the page.
 */
export function useScrollKeys(area: HTMLElement | null): void {
  useEffect(() => {
    if (!area) return
    const leave = () => area.removeAttribute('tabindex')
    const onKeyDown = (event: KeyboardEvent) => {
      const from = document.activeElement ?? document.body
      const keys = from === document.body ? ALL : from.closest(FRAME) ? BY_PAGES : []
      if (!keys.includes(event.key) || event.defaultPrevented || area.contains(from)) return
      if (isCovered() || area.closest('[inert]')) return
      // For as long as it has the focus: a click beside everything is to give it to nobody.
      area.tabIndex = -1
      area.focus({ preventScroll: true })
    }
    window.addEventListener('keydown', onKeyDown)
    area.addEventListener('blur', leave)
    return () => {
      window.removeEventListener('keydown', onKeyDown)
      area.removeEventListener('blur', leave)
    }
  }, [area])
}
