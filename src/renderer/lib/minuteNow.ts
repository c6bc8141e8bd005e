import { useSyncExternalStore } from 'react'
import { minutesIn } from './time'
import { wallClock, zoneOffset } from './wallClock'

const REFRESH_MS = 20_000

/** The current time of day, in minutes since midnight. */
export function minuteNow(): number {
  return minutesIn(wallClock(new Date()))
}

function subscribe(listener: () => void) {
  const timer = setInterval(listener, REFRESH_MS)
  return () => clearInterval(timer)
}

/**
 * The current time of day, updated while the component is mounted. At midnight it changes in the same render as
 * `useToday`.
 */
export function useMinuteNow(): number {
  return useSyncExternalStore(subscribe, minuteNow)
}

const offsetNow = () => zoneOffset(Date.now())

/** The offset of the user's time zone from UTC in minutes. It changes on travels and with summer time. */
export function useZoneOffset(): number {
  return useSyncExternalStore(subscribe, offsetNow)
}
