import { useSyncExternalStore } from 'react'

let arrivals = 0
document.fonts.addEventListener('loadingdone', () => arrivals++)

function subscribe(listener: () => void) {
  document.fonts.addEventListener('loadingdone', listener)
  return () => document.fonts.removeEventListener('loadingdone', listener)
}

/** How often fonts have arrived: with another number, texts that were measured have another size. */
export const useFonts = (): number => useSyncExternalStore(subscribe, () => arrivals)
