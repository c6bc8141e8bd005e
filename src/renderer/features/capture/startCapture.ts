import { useEffect, useEffectEvent } from 'react'
import { NEW_CAPTURE_ROUTE } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'

const listeners = new Set<() => void>()

/** For how long the keys wait for a field, in ms. */
const PATIENCE = 3000

/** What is typed before the new capture is on screen. */
let early = ''
let giveUp: ReturnType<typeof setTimeout> | undefined

function catchKey(event: KeyboardEvent) {
  const { key, ctrlKey, metaKey, altKey } = event
  if (ctrlKey || metaKey || altKey) return
  if (key === 'Enter') early += '\n'
  else if (key === 'Backspace') early = early.slice(0, -1)
  else if (key.length === 1) early += key
  else return
  event.preventDefault()
  event.stopPropagation()
}

/** Answers what was typed too early, and leaves all further keys to the fields. */
export function takeEarlyKeys(): string {
  clearTimeout(giveUp)
  removeEventListener('keydown', catchKey, true)
  const keys = early
  early = ''
  return keys
}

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
  return () => {
    takeEarlyKeys()
    addEventListener('keydown', catchKey, true)
    giveUp = setTimeout(takeEarlyKeys, PATIENCE)
    for (const listener of [...listeners]) listener()
    openPath(NEW_CAPTURE_ROUTE, { newTab: true })
  }
}
