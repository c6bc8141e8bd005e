import { useSyncExternalStore } from 'react'

function queryOf(query: string): MediaQueryList | null {
  return typeof matchMedia === 'function' ? matchMedia(query) : null
}

/** Narrower windows get the layout for phones. The stylesheets have the same width. */
const PHONE = '(max-width: 767.98px)'

export const usePhone = () => useMediaQuery(PHONE)

/** Returns whether a media query matches, and renders again when that changes. */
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
