import { randomId } from '@/lib/ids'
import { isConflict, isRefusal } from '../sending/errors'
import { CONFLICT_POLICY, type Origin } from '../sending/conflictPolicy'
import { send, type Attempt } from '../sending/send'
import type { ListChange, RecordRow } from '../types'
import type { Place } from './creations'
import { MAX_TRIES } from './edits'
import type { createListEdits, ListEdits } from './listEdits'
import type { ChangeContext } from './changeContext'
import type { createRemovals } from './removals'
import type { Move } from './rowChange'

/** What a page does for another one, between which a row moves. */
export interface Neighbour<Row> {
  /** Reserves the place of a row that comes from there; `isShown`: it shows at once. */
  reserve: (row: Row, isShown: boolean) => Place<Row>
  /** Moves a row back that has come from there. */
  moveBack: (change: Move<Row>) => void
  /** Whether a row that was here is known to be gone. */
  isMissing: (id: string) => boolean
}

interface Departure<Row> {
  change: Move<Row>
  /** The row as it has come to the other page. */
  there?: Row | undefined
  /** Undo brings it back. */
  isBack?: boolean
}

type Helpers<Row extends RecordRow> = Pick<ReturnType<typeof createRemovals<Row>>, 'erase'> &
  Pick<ReturnType<typeof createListEdits<Row>>, 'editList' | 'pending'> &
  Pick<ListEdits<Row>, 'canRevert'>

export function createMoves<Row extends RecordRow>(
  context: ChangeContext<Row>,
  { erase, editList, pending, canRevert }: Helpers<Row>,
) {
  const { pageId, provider, pageOf, attachments, remapIds } = context
  const { ids, list, rowOf, storedId, mergeRow } = context
  /** Moves whose copies may be on the other page already: made once more, the row must not be there twice. */
  const begun = new Map<string, Attempt<Row | null>>()
  /** How each row that has moved left last, by its key. */
  const departures = new Map<string, Departure<Row>>()

  /** A row as another page has it. */
  const remapped = (row: Row, toPageId: string, fromPageId = pageId): Row => ({
    ...row,
    ...remapIds?.(row, fromPageId, toPageId),
  })

  /** The same where it returns: what has stayed as it had come is as it was when it `left`. */
  function returned(row: Row, came: Row, left: Row, ...way: [toPageId: string, fromPageId?: string]): Row {
    const now = remapped(row, ...way)
    return { ...now, ...mergeRow(now, remapped(came, ...way), left, CONFLICT_POLICY.undone) }
  }

  /** `isShown`: the other page shows the row at once. */
  function move(change: Move<Row>, key = randomId(), isShown = false): Attempt<Row | null> {
    const { row, copy, toPageId } = change
    const rowKey = ids.key(row.id)
    const way = `${rowKey} ${toPageId}`
    const known = begun.get(way)
    if (known && !departures.get(rowKey)?.isBack) return known
    const departure: Departure<Row> = { change }
    departures.set(rowKey, departure)
    /** What the row becomes there. */
    const asThere = (now: Row): Row => ({
      ...copy,
      ...mergeRow(copy, remapped(row, toPageId), remapped(now, toPageId)),
    })
    /** The same as it was sent first: what has changed here since goes along, and leaves alone what has changed there. */
    let first: Row | undefined

    /** Creates the row on the other page. Resolves to null when somebody else has deleted or moved it. */
    async function bring(
      place: Place<Row>,
      id: string,
      origin: Origin,
      tries = 1,
    ): Promise<{ leaving: Row; made: Row } | null> {
      const rows = await provider.list(pageId)
      const left = rowOf(id, rows)
      // Once it was sent, it may have left with that.
      const leaving = left ? asThere(left) : (first ?? (origin === 'resumed' ? copy : undefined))
      if (!leaving) return null
      first ??= origin === 'resumed' ? copy : leaving
      try {
        const base = tries > MAX_TRIES ? undefined : rows
        return { leaving, made: await place.take(leaving, first, { key, origin, from: id, base }) }
      } catch (error) {
        if (isRefusal(error)) first = undefined
        if (!isConflict(error)) throw error
        return left ? bring(place, id, origin, tries + 1) : null
      }
    }

    const own = context.attempt<Row | null>(change, key, (origin) => {
      const place = pageOf(toPageId).reserve(copy, isShown)
      const earlier = origin === 'undone' && !isShown ? pending() : undefined
      const arrival = list.run({
        after: [rowKey],
        optimistic: (rows) => rows.filter(({ id }) => id !== ids.current(row.id)),
        async send() {
          await place.isFree
          // The row would leave without what has just been refused of it, which could never follow.
          await earlier
          const id = storedId(row.id)
          const brought = await bring(place, id, origin)
          if (!brought) return null
          const { leaving, made } = brought
          // What names the row would lose its link with it.
          await context.onMove?.(made, toPageId, id)
          // Other servers let it go only now. It may have changed since, also because what it names has moved.
          const now = rowOf(id, await provider.list(pageId))
          const patch = now ? mergeRow(made, leaving, asThere(now)) : {}
          const isSame = Object.keys(patch).length === 0
          const there = isSame ? made : ((await place.write(made.id, patch)) ?? made)
          if (now) await erase(id)
          attachments?.move(id, there)
          departure.there = there
          if (begun.get(way) === own) begun.delete(way)
          return there
        },
        refetch: () => false,
      })
      place.close(arrival)
      return arrival
    })
    begun.set(way, own)
    return own
  }

  /** Takes back that a row has moved, or that it has come back: it moves again, as it stands by then. */
  function revertMove(edit: ListChange<Row>, rowKey: string): ListChange<Row> {
    const before = list.cached() ?? []
    const taken = { before, after: before, moved: rowKey }
    const departure = departures.get(rowKey)
    if (!departure || !canRevert(edit)) return taken
    const { change, there = change.copy } = departure
    const isIt = ({ id }: Row) => ids.key(id) === rowKey
    const [row, here] = [edit.before.find(isIt), before.find(isIt)]
    if (here) {
      const copy = returned(here, change.row, change.copy, change.toPageId)
      send(move({ ...change, row: here, copy: { ...copy, id: randomId('tmp-') } }), {}, 'undone')
    } else if (row && !(departure.there && pageOf(change.toPageId).isMissing(there.id))) {
      departure.isBack = true
      const home = returned(there, change.copy, change.row, pageId, change.toPageId)
      const back = { ...home, id: ids.current(row.id) }
      pageOf(change.toPageId).moveBack({ kind: 'move', row: there, copy: back, toPageId: pageId })
      // New rows stand at the end.
      const placed = edit.before.map((other) => (other === row ? back : other))
      if (placed.at(-1) !== back)
        send(editList({ kind: 'list', before: [...edit.after, back], after: placed }), {}, 'undone')
    }
    taken.after = list.cached() ?? []
    return taken
  }

  return {
    move,
    revertMove,
    moveBack: (change: Move<Row>) => send(move(change, undefined, true), {}, 'undone'),
  }
}
