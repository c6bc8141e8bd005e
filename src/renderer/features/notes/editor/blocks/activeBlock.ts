import { useSyncExternalStore } from 'react'

/** State that only one block has at a time, such as the focus. A change renders only the blocks that lose or get it. */
export interface ActiveBlock<Value extends { id: string }> {
  get: () => Value | null
  set: (next: Value | null) => void
  subscribe: (listener: () => void) => () => void
}

export function createActiveBlock<Value extends { id: string }>(): ActiveBlock<Value> {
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

/** Returns the state if this block has it, otherwise null. */
export const useActiveBlock = <Value extends { id: string }>(
  { subscribe, get }: ActiveBlock<Value>,
  id: string,
) =>
  useSyncExternalStore(subscribe, () => {
    const value = get()
    return value?.id === id ? value : null
  })
