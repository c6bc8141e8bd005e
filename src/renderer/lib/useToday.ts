import { useSyncExternalStore } from 'react'
import { addDays, epochOf, todayISO } from './dates'

const listeners = new Set<() => void>()
let lastDay = ''
let timer: ReturnType<typeof setTimeout> | undefined

/** Timers stop while the machine sleeps, so none runs for longer than a minute. */
function check() {
  clearTimeout(timer)
  const today = todayISO()
  const midnight = (epochOf(addDays(today, 1)) ?? 0) - Date.now()
  timer = setTimeout(check, Math.min(Math.max(midnight, 50), 60_000))
  if (today === lastDay) return
  lastDay = today
  for (const listener of [...listeners]) listener()
}

function subscribe(listener: () => void) {
  listeners.add(listener)
  if (listeners.size === 1) {
    lastDay = todayISO()
    check()
    addEventListener('focus', check)
    document.addEventListener('visibilitychange', check)
  }
  return () => {
    listeners.delete(listener)
    if (listeners.size > 0) return
    clearTimeout(timer)
    removeEventListener('focus', check)
    document.removeEventListener('visibilitychange', check)
  }
}

/** Returns today's day. It updates at midnight and after sleep, in all components at once. */
export function useToday(): string {
  return useSyncExternalStore(subscribe, todayISO)
}
