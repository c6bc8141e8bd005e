import { useSyncExternalStore } from 'react'

/** What one block at a time has, such as the focus. Only the blocks concerned are drawn again when it moves on. */
export interface Held<Value extends { id: string }> {
  get: () => Value | null
  set: (next: Value | null) => void
  subscribe: (listener: () => void) => () => void
}

export function createHeld<Value extends { id: string }>(): Held<Value> {
  let value: Value | null = null
  const listeners = new Set<() => void>()
  return {
    get: () => value,
    set(next) {
      if (next === value) return
      value = next
      for (const listener of [...listeners]) listener()
    },
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}

/** The value, if this block has it. */
export const useHeld = <Value extends { id: string }>({ subscribe, get }: Held<Value>, id: string) =>
  useSyncExternalStore(subscribe, () => {
    const value = get()
    return value?.id === id ? value : null
  })
