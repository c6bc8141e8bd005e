import { useEffect, useEffectEvent, type RefObject } from 'react'
import { flushSync } from 'react-dom'
import { isComposing } from '@/lib/input/keys'

/** Escape leaves the field after `giveUp`, and closes nothing around it. Without `giveUp` the key is left to others. */
export function useGiveUp(field: RefObject<HTMLInputElement | null>, giveUp: (() => void) | undefined): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.target !== field.current || isComposing(event)) return
    event.preventDefault()
    event.stopPropagation()
    // What the field then has is what its leaving is to find.
    if (giveUp) flushSync(giveUp)
    field.current?.blur()
  })
  const isHeard = giveUp !== undefined
  useEffect(() => {
    if (!isHeard) return
    // Before all others, or a dialog around the field would close.
    const listen = (event: KeyboardEvent) => press(event)
    window.addEventListener('keydown', listen, true)
    return () => window.removeEventListener('keydown', listen, true)
  }, [isHeard])
}
