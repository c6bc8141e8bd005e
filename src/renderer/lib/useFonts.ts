import { useSyncExternalStore } from 'react'

let arrivals = 0
document.fonts.addEventListener('loadingdone', () => arrivals++)

function subscribe(listener: () => void) {
  document.fonts.addEventListener('loadingdone', listener)
  return () => document.fonts.removeEventListener('loadingdone', listener)
}

/**
 * Renders the component again when fonts have loaded, since measured texts may then have another size. Returns how
 * often that has happened.
 */
export const useFonts = (): number => useSyncExternalStore(subscribe, () => arrivals)
