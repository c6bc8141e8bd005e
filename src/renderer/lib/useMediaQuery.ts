import { useSyncExternalStore } from 'react'

function queryOf(query: string): MediaQueryList | null {
  return typeof matchMedia === 'function' ? matchMedia(query) : null
}

/** Below this width the window is laid out for a phone; the stylesheets know the same one. */
const PHONE = '(max-width: 767.98px)'

export const usePhone = () => useMediaQuery(PHONE)

/** Whether the media query matches now; the component is drawn again when the answer changes. */
export function useMediaQuery(query: string): boolean {
  return useSyncExternalStore(
    (changed) => {
      const list = queryOf(query)
      list?.addEventListener('change', changed)
      return () => list?.removeEventListener('change', changed)
    },
    () => queryOf(query)?.matches ?? false,
    () => false,
  )
}
