import { randomId } from '@/lib/ids'
import type { Attempt } from '../sending/send'
import type { RecordRow } from '../types'
import type { PageParts } from './parts'
import type { createRemovals } from './removals'
import type { Move } from './rowChange'

interface MovedRow<Row> {
  copy: Row
  pageId: string
  /** Undo has brought it back; the other page keeps the copy. */
  isBack: boolean
}

export function createMoves<Row extends RecordRow>(
  parts: PageParts<Row>,
  { erase }: Pick<ReturnType<typeof createRemovals<Row>>, 'erase'>,
) {
  const { pageId, provider, belongings } = parts
  const { ids, list, rowOf, rowsFor, storedId, carryRow } = parts
  /** Moves whose copies may be on the other page already: made once more, the row must not be there twice. */
  const begun = new Map<string, Attempt<Row | null>>()
  /** The rows that have moved from here, by the ids that they had. */
  const away = new Map<string, MovedRow<Row>>()
  let following = Promise.resolve<unknown>(undefined)

  function move(change: Move<Row>, key = randomId()): Attempt<Row | null> {
    const { row, copy, toPageId } = change
    const way = `${ids.key(row.id)} ${toPageId}`
    const known = begun.get(way)
    if (known) return known
    const own = parts.attempt<Row | null>(change, key, async (origin) => {
      const target = parts.pageOf(toPageId)
      const moved = await list.run({
        after: [ids.key(row.id)],
        change: (rows) => rows.filter(({ id }) => id !== ids.current(row.id)),
        async send(seen) {
          const id = storedId(row.id)
          if (origin !== 'made' && !rowOf(id, await rowsFor(origin, seen))) return null
          const made = await target.take(copy, id, key, origin)
          // What names the row would lose its link with it.
          await parts.moved?.(made, toPageId, id)
          // The row may have changed since it was last read here, also because what it names has moved.
          const now = rowOf(id, await provider.list(pageId))
          const patch = now ? carryRow(made, row, now) : {}
          const isSame = Object.keys(patch).length === 0
          const there = isSame ? made : ((await target.update.mutateAsync({ id: made.id, patch })) ?? made)
          belongings?.copy(id, there)
          await erase(id, there)
          away.set(id, { copy: there, pageId: toPageId, isBack: false })
          return there
        },
        reread: () => false,
      })
      begun.delete(way)
      return moved
    })
    begun.set(way, own)
    return own
  }

  /** What names a row that had moved comes back with it by undo, and goes again by redo. */
  function followReturns(rows: readonly Row[]) {
    for (const [id, place] of away) {
      const row = rowOf(id, rows)
      if (Boolean(row) === place.isBack) continue
      place.isBack = !place.isBack
      const { copy } = place
      following = following
        .then(() => (row ? parts.moved?.(row, pageId, copy.id) : parts.moved?.(copy, place.pageId, id)))
        .catch(() => undefined)
    }
  }

  return { move, followReturns }
}
