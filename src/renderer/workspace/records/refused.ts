import { useSyncExternalStore } from 'react'

interface RefusedWrite {
  reason: unknown
  again: () => void
}

/** Changes that the server did not take. What was typed into them is kept here until the user gives it up. */
let writes: readonly RefusedWrite[] = []
const listeners = new Set<() => void>()

function set(next: readonly RefusedWrite[]) {
  writes = next
  for (const listener of [...listeners]) listener()
}

export const keepRefused = (reason: unknown, again: () => void) => set([...writes, { reason, again }])

export const dropRefused = () => set([])

/** In the order in which they were made, since later ones may need earlier ones. */
export function retryRefused(): void {
  const again = writes
  dropRefused()
  for (const write of again) write.again()
}

export const useRefused = () =>
  useSyncExternalStore(
    (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    () => writes,
  )
