import { useSyncExternalStore } from 'react'

/*
 * While the server cannot be reached, changes are stored on this device. If that fails, the user is told once, since
 * the changes are then lost if the window crashes.
 */

let isShown = false
let wasReported = false
const listeners = new Set<() => void>()

function show(next: boolean) {
  if (next === isShown) return
  isShown = next
  for (const listener of [...listeners]) listener()
}

export function reportNoRoom(): void {
  if (wasReported) return
  wasReported = true
  show(true)
}

export const dismissNoRoom = () => show(false)

/** Call this when the server has confirmed all changes. */
export const noteSaved = dismissNoRoom

/** Whether to tell the user that changes could not be stored on this device. */
export const useNoRoom = (): boolean =>
  useSyncExternalStore(
    (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    () => isShown,
  )
