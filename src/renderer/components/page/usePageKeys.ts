import { useEffect, useEffectEvent, type RefObject } from 'react'
import { isCovered, takesText } from '@/lib/input/keys'

/**
 * Calls `onKey` for keys that are pressed anywhere on a page, without Ctrl, Cmd or Alt. Ignores what is typed into
 * fields, and all keys while a dialog, menu or popover is open. `layer`: the open dialog that the keys are meant for,
 * if it is not the page.
 */
export function usePageKeys(onKey: (event: KeyboardEvent) => void, layer?: RefObject<Element | null>): void {
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    const hasModifier = event.ctrlKey || event.metaKey || event.altKey
    if (!hasModifier && !event.defaultPrevented && !takesText(event.target) && !isCovered(layer?.current))
      onKey(event)
  })
  useEffect(() => {
    const listen = (event: KeyboardEvent) => handleKey(event)
    window.addEventListener('keydown', listen)
    return () => window.removeEventListener('keydown', listen)
  }, [])
}
