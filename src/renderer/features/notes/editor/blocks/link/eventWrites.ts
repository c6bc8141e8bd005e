import { useSyncExternalStore } from 'react'

/**
 * The calendar entries that are being written for blocks. Each goes on while its block is not on screen, and there is
 * never a second one for the same block.
 */
interface EventWrite {
  error: string | null
}

const writes = new Map<string, EventWrite>()
const listeners = new Set<() => void>()

function set(blockId: string, write: EventWrite | null) {
  if (write) writes.set(blockId, write)
  else writes.delete(blockId)
  for (const listener of [...listeners]) listener()
}

export function beginEvent(blockId: string, write: () => Promise<void>): void {
  if (writes.get(blockId)?.error === null) return
  set(blockId, { error: null })
  write().then(
    () => set(blockId, null),
    (reason: unknown) =>
      set(blockId, {
        error: (reason instanceof Error && reason.message) || 'The event could not be created.',
      }),
  )
}

/** Lets a failed one be tried again. */
export const forgetFailure = (blockId: string) => {
  if (writes.get(blockId)?.error) set(blockId, null)
}

export const useEventWrite = (blockId: string) =>
  useSyncExternalStore(
    (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    () => writes.get(blockId),
  )
