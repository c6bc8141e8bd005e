import { useSyncExternalStore } from 'react'

/** The block whose text is the start of a command, and which of the commands that fit is lit. */
export interface Slash {
  id: string
  query: string
  index: number
}

/** Kept beside the blocks, so that only the one concerned is drawn again. */
export interface SlashStore {
  get: () => Slash | null
  set: (next: Slash | null) => void
  subscribe: (listener: () => void) => () => void
}

export function createSlashStore(): SlashStore {
  let slash: Slash | null = null
  const listeners = new Set<() => void>()
  return {
    get: () => slash,
    set(next) {
      if (next === slash) return
      slash = next
      for (const listener of [...listeners]) listener()
    },
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}

export const useSlash = ({ subscribe, get }: SlashStore, id: string) =>
  useSyncExternalStore(subscribe, () => {
    const slash = get()
    return slash?.id === id ? slash : null
  })
