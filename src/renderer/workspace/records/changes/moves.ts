import { randomId } from '@/lib/randomId'
import { isConflict, isRefusal } from '../sending/errors'
import { CONFLICT_POLICY, type Origin } from '../sending/conflictPolicy'
import { send, type Attempt } from '../sending/send'
import type { ListChange, RecordRow } from '../types'
import type { ReservedPlace } from './creations'
import { MAX_TRIES } from './edits'
import type { createListEdits, ListEdits } from './listEdits'
import type { ChangeContext } from './changeContext'
import type { createRemovals } from './removals'
import type { Move } from './rowChange'

/** What a page offers to other pages, so that rows can move between them. */
export interface Neighbour<Row> {
  /** Reserves the place of a row that moves to this page. `isShown`: the row shows at once. */
  reserve: (row: Row, isShown: boolean) => ReservedPlace<Row>
  /** Moves a row back to the page that it came from. */
  moveBack: (change: Move<Row>) => void
  /** Whether the list is loaded and the row is not in it. */
  isMissing: (id: string) => boolean
}

interface Departure<Row> {
  change: Move<Row>
  /** The row as it has arrived on the other page. */
  arrived?: Row | undefined
  /** The move has been undone. */
  isUndone?: boolean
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
  /**
   * Moves that have begun, by row and target page. A repeated move reuses the attempt: the row may be on the other page
   * already, and must not be created twice.
   */
  const startedMoves = new Map<string, Attempt<Row | null>>()
  /** The last move of each row, by the row's key. */
  const departures = new Map<string, Departure<Row>>()

  /** The row with the ids that the other page uses, for example those of its tags. */
  const remapped = (row: Row, toPageId: string, fromPageId = pageId): Row => ({
    ...row,
    ...remapIds?.(row, fromPageId, toPageId),
  })

  /**
   * Maps a row that moves back to the ids of the page that it returns to. `asLeft` is the row as it left that page,
   * `asArrived` as it arrived on the other one. Fields that have not changed since then get their values from `asLeft`:
   * mapping the ids there and back may not restore them.
   */
  function remappedBack(
    row: Row,
    asArrived: Row,
    asLeft: Row,
    ...pages: [toPageId: string, fromPageId?: string]
  ): Row {
    const now = remapped(row, ...pages)
    return { ...now, ...mergeRow(now, remapped(asArrived, ...pages), asLeft, CONFLICT_POLICY.undone) }
  }

  /**
   * `isShown`: the other page shows the row at once. `earlierId`: an id that the row had there before, by which the
   * history of that page knows it.
   */
  function move(
    change: Move<Row>,
    key = randomId(),
    { isShown = false, earlierId }: { isShown?: boolean; earlierId?: string } = {},
  ): Attempt<Row | null> {
    const { row, copy, toPageId } = change
    const rowKey = ids.key(row.id)
    const moveKey = `${rowKey} ${toPageId}`
    const known = startedMoves.get(moveKey)
    if (known && !departures.get(rowKey)?.isUndone) return known
    const departure: Departure<Row> = { change }
    departures.set(rowKey, departure)
    /** The row for the other page, with what has changed since the move began. */
    const copyOf = (now: Row): Row => ({
      ...copy,
      ...mergeRow(copy, remapped(row, toPageId), remapped(now, toPageId)),
    })
    /**
     * The new row as it was first sent. Later changes to the row on this page are merged into the one on the other
     * page, and this is their base.
     */
    let first: Row | undefined

    /**
     * Creates the row on the other page. Resolves to null when somebody else has deleted or moved it. `known`: the rows
     * as this window knows them. Without them, the list is read first.
     */
    async function createCopy(
      place: ReservedPlace<Row>,
      id: string,
      origin: Origin,
      known?: readonly Row[],
      tries = 1,
    ): Promise<{ leaving: Row; created: Row; hasLeft: boolean } | null> {
      const rows = known ?? (await provider.list(pageId))
      const current = rowOf(id, rows)
      // The row may be missing because an earlier request has moved it, although its response was lost.
      const leaving = current ? copyOf(current) : (first ?? (origin === 'resumed' ? copy : undefined))
      if (!leaving) return null
      first ??= origin === 'resumed' ? copy : leaving
      try {
        const base = tries > MAX_TRIES ? undefined : rows
        const created = await place.create(leaving, first, { key, origin, from: id, base })
        return { leaving, created, hasLeft: Boolean(base && provider.acceptsChanges?.()) }
      } catch (error) {
        if (isRefusal(error)) first = undefined
        if (!isConflict(error)) throw error
        return current ? createCopy(place, id, origin, undefined, tries + 1) : null
      }
    }

    const attempt = context.createAttempt<Row | null>(change, key, (origin) => {
      const place = pageOf(toPageId).reserve(copy, isShown)
      const earlier = origin === 'undone' && !isShown ? pending() : undefined
      const arrival = list.run({
        after: [rowKey],
        // A row that is just coming back may still have an earlier id in the list.
        optimistic: (rows) => rows.filter(({ id }) => ids.current(id) !== ids.current(row.id)),
        async send(rows) {
          await place.whenFree
          // Throws when a pending change to the list was refused. The row must stay then: that change could not be
          // retried once the row has left.
          await earlier
          // Not before: the row may still have been leaving the other page under its earlier id.
          const idsThere = pageOf(toPageId).ids
          if (earlierId !== undefined) idsThere.rename([[idsThere.current(earlierId), copy.id]])
          const id = storedId(row.id)
          const known = rows ?? [{ ...row, id }]
          const isKnown = provider.acceptsChanges?.() && rowOf(id, known)
          const result = await createCopy(place, id, origin, isKnown ? known : undefined)
          if (!result) return null
          const { leaving, created, hasLeft } = result
          // Links to the row have to be updated before it is deleted here, or they would be lost with it.
          await context.onMove?.(created, toPageId, id)
          // Not every server has deleted the row here by now. It may have changed since it was copied, for example
          // because a row that it links to has moved.
          const now = hasLeft ? undefined : rowOf(id, await provider.list(pageId))
          const patch = now ? mergeRow(created, leaving, copyOf(now)) : {}
          const isSame = Object.keys(patch).length === 0
          const arrived = isSame ? created : ((await place.write(created.id, patch)) ?? created)
          if (now) await erase(id)
          attachments?.move(id, arrived)
          departure.arrived = arrived
          if (startedMoves.get(moveKey) === attempt) startedMoves.delete(moveKey)
          return arrived
        },
        refetch: () => false,
      })
      place.close(arrival)
      return arrival
    })
    startedMoves.set(moveKey, attempt)
    return attempt
  }

  /** Undoes or redoes a move. The row moves again, with everything that has changed since. */
  function revertMove(edit: ListChange<Row>, rowKey: string): ListChange<Row> {
    const before = list.cached() ?? []
    const reverted = { before, after: before, moved: rowKey }
    const departure = departures.get(rowKey)
    if (!departure || !canRevert(edit)) return reverted
    const { change, arrived = change.copy } = departure
    const isThisRow = ({ id }: Row) => ids.key(id) === rowKey
    const [row, here] = [edit.before.find(isThisRow), before.find(isThisRow)]
    if (here) {
      const copy = remappedBack(here, change.row, change.copy, change.toPageId)
      const again = { ...change, row: here, copy: { ...copy, id: randomId('tmp-') } }
      send(move(again, undefined, { earlierId: change.copy.id }), {}, 'undone')
    } else if (row && !(departure.arrived && pageOf(change.toPageId).isMissing(arrived.id))) {
      departure.isUndone = true
      const home = remappedBack(arrived, change.copy, change.row, pageId, change.toPageId)
      const back = { ...home, id: ids.current(row.id) }
      pageOf(change.toPageId).moveBack({ kind: 'move', row: arrived, copy: back, toPageId: pageId })
      // A row that comes back is added at the end. This puts it into its old place.
      const placed = edit.before.map((other) => (other === row ? back : other))
      if (placed.at(-1) !== back)
        send(editList({ kind: 'list', before: [...edit.after, back], after: placed }), {}, 'undone')
    }
    reverted.after = list.cached() ?? []
    return reverted
  }

  return {
    move,
    revertMove,
    moveBack: (change: Move<Row>) => send(move(change, undefined, { isShown: true }), {}, 'undone'),
  }
}
