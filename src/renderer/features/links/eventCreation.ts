import { useSyncExternalStore } from 'react'
import { errorMessage } from '@/lib/server/api'

/**
 * The creation of a calendar event for a row or a block. It continues when the component that began it unmounts, and
 * there is only one at a time for the same row or block.
 */
interface EventCreation {
  error: string | null
}

const creations = new Map<string, EventCreation>()
const listeners = new Set<() => void>()

function set(ownerId: string, creation: EventCreation | null) {
  if (creation) creations.set(ownerId, creation)
  else creations.delete(ownerId)
  for (const listener of [...listeners]) listener()
}

export function startEventCreation(ownerId: string, create: () => Promise<void>): void {
  if (creations.get(ownerId)?.error === null) return
  set(ownerId, { error: null })
  create().then(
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
export const clearEventError = (ownerId: string) => {
  if (creations.get(ownerId)?.error) set(ownerId, null)
}

export const useEventCreation = (ownerId: string) =>
  useSyncExternalStore(
    (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    () => creations.get(ownerId),
  )
