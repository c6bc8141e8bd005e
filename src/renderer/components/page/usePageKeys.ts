import { useEffect, useEffectEvent, type RefObject } from 'react'
import { isCovered, takesText } from '@/lib/input/keys'

/**
 * Hears the plain keys pressed anywhere on a page, or on a layer that covers the window, but not what is typed nor what
 * is meant for something over it.
 */
export function usePageKeys(onKey: (event: KeyboardEvent) => void, layer?: RefObject<Element | null>): void {
  const hear = useEffectEvent((event: KeyboardEvent) => {
    const held = event.ctrlKey || event.metaKey || event.altKey
    if (!held && !event.defaultPrevented && !takesText(event.target) && !isCovered(layer?.current))
      onKey(event)
  })
  useEffect(() => {
    const listen = (event: KeyboardEvent) => hear(event)
    window.addEventListener('keydown', listen)
    return () => window.removeEventListener('keydown', listen)
  }, [])
}
