import { useEffect, useEffectEvent } from 'react'
import { catchKeys, takeKeys } from '@/lib/input/earlyKeys'
import { NEW_CAPTURE_ROUTE } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'

const listeners = new Set<() => void>()

/** Runs when another thought is about to be written down. */
export function useCaptureStart(onStart: () => void): void {
  const start = useEffectEvent(onStart)
  useEffect(() => {
    const listener = () => start()
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }, [])
}

/** Opens a new capture, from anywhere. */
export function useStartCapture(): () => void {
  const { openPath } = useTabs()
  // There will be no capture any more.
  useEffect(() => () => void takeKeys('capture'), [])
  return () => {
    catchKeys('capture')
    for (const listener of [...listeners]) listener()
    openPath(NEW_CAPTURE_ROUTE, { newTab: true })
  }
}
