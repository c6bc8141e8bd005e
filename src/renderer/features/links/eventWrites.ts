import { useSyncExternalStore } from 'react'
import { errorMessage } from '@/lib/server/api'

/**
 * The calendar entries that are being written for rows and blocks, by their ids. Each goes on while its owner is not on
 * screen, and there is never a second one for the same owner.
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

/** Lets a failed one be tried again. */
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
