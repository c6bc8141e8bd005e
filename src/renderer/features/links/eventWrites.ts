import { useSyncExternalStore } from 'react'
import { errorMessage } from '@/lib/server/api'

/**
 * The creation of a calendar event for a row or a block. It continues when the component that began it unmounts, and
 * there is only one at a time for the same row or block.
 */
interface EventWrite {
  error: string | null
}

const writes = new Map<string, EventWrite>()
const listeners = new Set<() => void>()

function set(ownerId: string, write: EventWrite | null) {
  if (write) writes.set(ownerId, write)
  else writes.delete(ownerId)
  for (const listener of [...listeners]) listener()
}

export function beginEvent(ownerId: string, write: () => Promise<void>): void {
  if (writes.get(ownerId)?.error === null) return
  set(ownerId, { error: null })
  write().then(
    () => set(ownerId, null),
    (reason: unknown) =>
      set(ownerId, {
        error: errorMessage(
          reason,
          (reason instanceof Error && reason.message) || 'The event could not be created.',
        ),
      }),
  )
}

/** Removes the error of a failed attempt, so that it is not shown any more. */
export const forgetFailure = (ownerId: string) => {
  if (writes.get(ownerId)?.error) set(ownerId, null)
}

export const useEventWrite = (ownerId: string) =>
  useSyncExternalStore(
    (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    () => writes.get(ownerId),
  )
