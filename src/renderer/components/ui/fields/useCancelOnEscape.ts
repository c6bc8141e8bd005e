import { useEffect, useEffectEvent, type RefObject } from 'react'
import { flushSync } from 'react-dom'
import { isComposing } from '@/lib/input/keys'

/**
 * On Escape, calls `cancel` and blurs the field, without closing a dialog around it. Without `cancel`, Escape is not
 * handled.
 */
export function useCancelOnEscape(
  field: RefObject<HTMLInputElement | null>,
  cancel: (() => void) | undefined,
): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.target !== field.current || isComposing(event)) return
    event.preventDefault()
    event.stopPropagation()
    // The blur handlers have to see the restored value.
    if (cancel) flushSync(cancel)
    field.current?.blur()
  })
  const isActive = cancel !== undefined
  useEffect(() => {
    if (!isActive) return
    // In the capture phase of the window, so that it runs before a dialog around the field closes.
    const listener = (event: KeyboardEvent) => press(event)
    window.addEventListener('keydown', listener, true)
    return () => window.removeEventListener('keydown', listener, true)
  }, [isActive])
}
