import { notifyManager } from '@tanstack/react-query'

/** Whether the server knows the row by this id, so that it may be named elsewhere. New events have a prefix of their own. */
export const isStoredId = (id: string) => !/^(tmp|ev)-/.test(id)

/** How a page's rows are found again after the server has given them other ids. */
export interface RowIds {
  /** The id that the row has now. */
  current: (id: string) => string
  /** The id under which the row first showed: a key that stays, so that what is open and typed stays as well. */
  key: (id: string) => string
}

export interface RowIdStore extends RowIds {
  rename: (changes: readonly (readonly [from: string, to: string])[]) => void
  /** A new object after every change, for readers that compare. */
  snapshot: () => RowIds
  subscribe: (listener: () => void) => () => void
}

export function createRowIds(): RowIdStore {
  const next = new Map<string, string>()
  const first = new Map<string, string>()
  const listeners = new Set<() => void>()

  function current(id: string): string {
    let now = id
    for (let to = next.get(now); to !== undefined; to = next.get(now)) now = to
    return now
  }
  const key = (id: string) => first.get(id) ?? id
  let ids: RowIds = { current, key }

  return {
    current,
    key,
    rename(changes) {
      if (changes.every(([from, to]) => from === to)) return
      // Of rows that read the same, a server may take one for the other: an id that lives on names its own row.
      const living = new Set(changes.map(([, to]) => to))
      const keys = changes.map(([from]) => key(from))
      changes.forEach(([from, to], place) => {
        first.set(to, keys[place] ?? to)
        next.delete(to)
        if (!living.has(from)) next.set(from, to)
      })
      ids = { current, key }
      // With the query cache's own news, so that nobody is told of an id before its row.
      for (const listener of listeners) notifyManager.schedule(listener)
    },
    snapshot: () => ids,
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
