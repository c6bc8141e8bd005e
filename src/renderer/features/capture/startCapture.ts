import { useEffect, useEffectEvent } from 'react'
import { catchKeys, takeKeys } from '@/lib/input/earlyKeys'
import { NEW_CAPTURE_ROUTE } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'

const listeners = new Set<() => void>()

/** Calls `onStart` when the user starts a new capture anywhere. */
export function useOnCaptureStart(onStart: () => void): void {
  const start = useEffectEvent(onStart)
  useEffect(() => {
    const listener = () => start()
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }, [])
}

/** Returns a function that opens a new capture in a new tab. */
export function useStartCapture(): () => void {
  const { openPath } = useTabs()
  // No capture will open any more that could receive the collected keys.
  useEffect(() => () => void takeKeys('capture'), [])
  return () => {
    catchKeys('capture')
    for (const listener of [...listeners]) listener()
    openPath(NEW_CAPTURE_ROUTE, { newTab: true })
  }
}
