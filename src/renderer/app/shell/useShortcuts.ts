import { useEffect, useEffectEvent } from 'react'
import { isCommand, latinKey } from '@/lib/input/keys'
import { isUnavailable } from '@/lib/server/serverStatus'

/** Shortcuts with Ctrl or Cmd that work everywhere, also while typing. */
export function useShortcuts(actions: Readonly<Record<string, () => void>>): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (!isCommand(event)) return
    const key = latinKey(event)
    if (!Object.hasOwn(actions, key)) return
    event.preventDefault()
    // While the server is down, a screen covers the window, and the user could not see what a shortcut does.
    if (!event.repeat && !isUnavailable()) actions[key]?.()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event)
    // In the capture phase, since fields and panels stop their key events.
    window.addEventListener('keydown', listener, { capture: true })
    return () => window.removeEventListener('keydown', listener, { capture: true })
  }, [])
}
