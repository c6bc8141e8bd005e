import { useSyncExternalStore } from 'react'
import { minutesIn } from './time'
import { wallClock, zoneOffset } from './wallClock'

const REFRESH_MS = 20_000

/** The time of day, in minutes since midnight. */
export function minuteNow(): number {
  return minutesIn(wallClock(new Date()))
}

function subscribe(listener: () => void) {
  const timer = setInterval(listener, REFRESH_MS)
  return () => clearInterval(timer)
}

/** The time of day that goes on while a screen stays open; one that is drawn anew at midnight has it begin again. */
export function useMinuteNow(): number {
  return useSyncExternalStore(subscribe, minuteNow)
}

const offsetNow = () => zoneOffset(Date.now())

/** How many minutes the clock here is ahead of Greenwich; it changes on travels, and twice a year in many places. */
export function useZoneOffset(): number {
  return useSyncExternalStore(subscribe, offsetNow)
}
