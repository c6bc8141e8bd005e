import { useEffect, useEffectEvent } from 'react'
import { takesText } from '@/lib/input/keys'
import { NEW_CAPTURE_ROUTE } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'

const listeners = new Set<() => void>()

/** For how long the keys wait for a field, in ms. */
const PATIENCE = 3000

/** What is typed before the new capture is on screen. */
let early = ''
/** What had the focus when the capture was asked for. */
let before: Element | null = null
let giveUp: ReturnType<typeof setTimeout> | undefined

function catchKey(event: KeyboardEvent) {
  const { key, ctrlKey, metaKey, altKey, target } = event
  if (ctrlKey || metaKey || altKey) return
  if (target !== before && takesText(target)) {
    // Whoever has gone on to another field writes in that one.
    stopCatching()
    return
  }
  if (key === 'Enter') early += '\n'
  else if (key === 'Backspace') early = early.slice(0, -1)
  else if (key.length === 1) early += key
  else return
  event.preventDefault()
  event.stopPropagation()
}

function stopCatching() {
  clearTimeout(giveUp)
  removeEventListener('keydown', catchKey, true)
}

/** Answers what was typed too early, and leaves all further keys to the fields. */
export function takeEarlyKeys(): string {
  stopCatching()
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
  // There will be no capture any more.
  useEffect(() => () => void takeEarlyKeys(), [])
  return () => {
    stopCatching()
    before = document.activeElement
    addEventListener('keydown', catchKey, true)
    giveUp = setTimeout(stopCatching, PATIENCE)
    for (const listener of [...listeners]) listener()
    openPath(NEW_CAPTURE_ROUTE, { newTab: true })
  }
}
