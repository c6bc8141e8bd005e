import { useState } from 'react'
import { useToday } from '@/lib/useToday'
import type { RowIds } from '@/workspace/records/ids'
import { inOrder } from '@/workspace/records/rows'

export interface FrozenOrder<Row> {
  /**
   * Keeps the rows in this order until `thaw` is called or the next day begins. `tickedId`: the row that was ticked and
   * would move now.
   */
  freeze: (visible: readonly Row[], tickedId?: string) => void
  /** Sorts the rows again, unless `usedId` is the row that was just created. */
  thaw: (usedId?: string) => void
  /**
   * Returns the rows in the frozen order, if there is one. `isWritten`: a cell is being edited, so that order outlasts
   * the day.
   */
  inPlace: (sorted: readonly Row[], isWritten?: boolean) => readonly Row[]
  /** The key of the row that was just created. It keeps its place while the user fills it in. */
  newKey: string | null
}

interface OwnFrozenOrder<Row> extends FrozenOrder<Row> {
  noteNew: (id: string) => void
  isNew: (id: string) => boolean
  /**
   * Like `thaw`, when a cell of the row is opened. Does nothing for a ticked row: its cells must stay under the
   * pointer.
   */
  thawFor: (id: string) => void
}

export function useFrozenOrder<Row extends { id: string }>(ids: RowIds): OwnFrozenOrder<Row> {
  const today = useToday()
  const [frozen, setFrozen] = useState<{ day: string; keys: readonly string[] } | null>(null)
  const [tickedKeys, setTickedKeys] = useState<readonly string[]>([])
  const [newKey, setNewKey] = useState<string | null>(null)
  const isOfToday = frozen === null || frozen.day === today
  const isNew = (id: string) => ids.key(id) === newKey
  const thaw = (usedId?: string) => {
    if (usedId !== undefined && isNew(usedId) && isOfToday) return
    setFrozen(null)
    setTickedKeys([])
    setNewKey(null)
  }
  return {
    freeze(visible, tickedId) {
      setFrozen({ day: today, keys: visible.map(({ id }) => ids.key(id)) })
      if (tickedId !== undefined) setTickedKeys((now) => [...now, ids.key(tickedId)])
    },
    thaw,
    thawFor: (id) => !(isOfToday && tickedKeys.includes(ids.key(id))) && thaw(id),
    inPlace: (sorted, isWritten = false) =>
      frozen && (isWritten || isOfToday) ? inOrder(sorted, frozen.keys, ({ id }) => ids.key(id)) : sorted,
    newKey,
    noteNew: (id) => setNewKey(ids.key(id)),
    isNew,
  }
}
