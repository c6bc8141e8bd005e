import { useSyncExternalStore } from 'react'

function queryOf(query: string): MediaQueryList | null {
  return typeof matchMedia === 'function' ? matchMedia(query) : null
}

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
