import { useState } from 'react'
import type { RowIds } from '@/workspace/records/ids'

export interface KeptOrder<Row> {
  /** Keeps the rows where they are, until the user looks at them in another way. */
  freeze: (visible: readonly Row[]) => void
  /** Lets every row take its sorted place. */
  thaw: () => void
  /** The sorted rows as they are to show. */
  inPlace: (sorted: readonly Row[]) => readonly Row[]
}

export function useKeptOrder<Row extends { id: string }>(ids: RowIds): KeptOrder<Row> {
  const [frozen, setFrozen] = useState<readonly string[] | null>(null)
  return {
    freeze: (visible) => setFrozen(visible.map(({ id }) => ids.key(id))),
    thaw: () => setFrozen(null),
    inPlace(sorted) {
      if (!frozen) return sorted
      const places = new Map(frozen.map((key, place) => [key, place]))
      const placeOf = ({ id }: Row) => places.get(ids.key(id)) ?? frozen.length
      return [...sorted].sort((a, b) => placeOf(a) - placeOf(b))
    },
  }
}
