import { useEffect, useEffectEvent } from 'react'
import { isCovered, takesText } from '@/lib/keys'

/** Hears the plain keys pressed anywhere on a page, but not what is typed nor what is meant for a layer over it. */
export function usePageKeys(onKey: (event: KeyboardEvent) => void): void {
  const hear = useEffectEvent((event: KeyboardEvent) => {
    const held = event.ctrlKey || event.metaKey || event.altKey
    if (!held && !event.defaultPrevented && !takesText(event.target) && !isCovered()) onKey(event)
  })
  useEffect(() => {
    const listen = (event: KeyboardEvent) => hear(event)
    window.addEventListener('keydown', listen)
    return () => window.removeEventListener('keydown', listen)
  }, [])
}
