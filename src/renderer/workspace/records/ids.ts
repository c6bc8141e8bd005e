import { notifyManager } from '@tanstack/react-query'

/**
 * Whether the server has given this id, so that other rows may link to it. Temporary ids begin with "tmp-", those of
 * events with "ev-".
 */
export const isStoredId = (id: string) => !/^(tmp|ev)-/.test(id)

/** Finds the rows of a page after the server has given them new ids. */
export interface RowIds {
  /** Returns the present id of a row, by any id that it has had. */
  current: (id: string) => string
  /** Returns the first id of a row. As its React key it stays the same, so that an open editor keeps its text. */
  key: (id: string) => string
}

export interface RowIdStore extends RowIds {
  rename: (changes: readonly (readonly [from: string, to: string])[]) => void
  /** Returns the same object until an id changes, as `useSyncExternalStore` requires. */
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
      // A server that matches rows by their content may swap the ids of two equal rows. An id that is still in use must
      // lead to the row that has it now.
      const usedIds = new Set(changes.map(([, to]) => to))
      const keys = changes.map(([from]) => key(from))
      changes.forEach(([from, to], index) => {
        first.set(to, keys[index] ?? to)
        next.delete(to)
        if (!usedIds.has(from)) next.set(from, to)
      })
      ids = { current, key }
      // Scheduled together with the query cache's notifications, so that no component sees a new id before its row.
      for (const listener of listeners) notifyManager.schedule(listener)
    },
    snapshot: () => ids,
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
