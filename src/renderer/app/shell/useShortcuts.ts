import { useEffect, useEffectEvent } from 'react'
import { isCommand, latinKey } from '@/lib/input/keys'
import { isUnavailable } from '@/lib/server/serverStatus'

/** Keys that work everywhere with Ctrl or Cmd, also while typing. */
export function useShortcuts(actions: Readonly<Record<string, () => void>>): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (!isCommand(event)) return
    const key = latinKey(event)
    if (!Object.hasOwn(actions, key)) return
    event.preventDefault()
    // Under the screen that says the server is down, nobody would see what they do.
    if (!event.repeat && !isUnavailable()) actions[key]?.()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event)
    // Ahead of everybody: fields and panels keep their keys to themselves.
    window.addEventListener('keydown', listener, { capture: true })
    return () => window.removeEventListener('keydown', listener, { capture: true })
  }, [])
}
