import { randomId } from '@/lib/ids'
import { carry, holds, packed, turned, unpacked, type PackedChange } from './merge/change'
import type { PageParts, RecordPage } from './page'
import { settleRefused } from './sending/refused'
import { inOrder, same } from './rows'
import type { Change, RecordRow } from './types'
import { asWrite, isOvertaken, send, type Attempt } from './sending/write'

/** How often a list is made anew from what somebody else has left. Then the user decides: theirs must not get lost. */
const MOST_TRIES = 8

interface PageWrites<Row extends RecordRow> extends Pick<
  RecordPage<Row>,
  'replace' | 'reorder' | 'carry' | 'wouldChange' | 'join'
> {
  /** Remembers how rows looked that the server has made by itself. */
  noteMade: (rows: readonly Row[]) => void
  /** A change that an earlier page could not send. */
  left: (change: PackedChange, id: string) => Attempt<readonly Row[]>
}

interface Carrying<Row> {
  id?: string | undefined
  late?: boolean | undefined
  onGone?: ((rows: readonly Row[]) => void) | undefined
}

/** The changes to a page's whole list. They outlive the page as those to one row do, except for `replace`. */
export function createPageWrites<Row extends RecordRow>(parts: PageParts<Row>): PageWrites<Row> {
  const { pageId, queryKey, provider, written, next, belongings } = parts
  const { ids, list, refused, away, rowOf, carryRow, changed } = parts
  const made = new Map<string, Row>()
  let following = Promise.resolve<unknown>(undefined)

  function noteMade(rows: readonly Row[]) {
    for (const row of next ? rows : []) {
      const id = next?.(row)
      const child = id && !made.has(id) && rowOf(id, rows)
      if (child) made.set(id, child)
    }
  }

  /** `late`: rows that somebody has written into since stay. */
  function carried(rows: readonly Row[], change: Change<Row>, late = false) {
    const children = new Set<string>()
    const result = carry(rows, change, {
      current: ids.current,
      edit(row, before, after) {
        const edited = changed(row, carryRow(row, before, after))
        const child = next?.(row)
        if (child && !next?.(edited)) children.add(child)
        return edited
      },
      goes: late ? (row, before) => holds(row, before, written) : undefined,
      // Changes that come after it name the rows of a file by the ids that these had in the page before.
      met: late ? (id, now) => ids.rename([[id, now]]) : undefined,
    })
    if (children.size === 0) return result
    // What the server made from a row goes with its cause, unless it was there before or somebody has touched it.
    const stays = (row: Row) => rowOf(row.id, change.after) || !same(row, made.get(row.id))
    const kept = rows.filter((row) => children.has(row.id) && stays(row))
    return [...result.filter(({ id }) => !children.has(id)), ...kept]
  }

  /** What names a row that had moved comes back with it by undo, and goes again by redo. */
  function followMoved(rows: readonly Row[]) {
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

  /**
   * Puts a whole list in place of the page's rows, when all other writes have settled. `fresh`: the list is read again
   * just before. `onGone` gets the rows that go, as they last stood.
   */
  function put(
    change: (rows: readonly Row[]) => readonly Row[],
    fresh: boolean,
    onGone?: (rows: readonly Row[]) => void,
  ) {
    let sent: readonly Row[] = []

    async function write(tries = 1): Promise<{ before: readonly Row[]; stored: readonly Row[] }> {
      const before = fresh || belongings ? await provider.list(pageId) : []
      if (fresh) noteMade(before)
      sent = change(before)
      if (fresh && sent === before) return { before, stored: before }
      const left = new Set(sent.map(({ id }) => id))
      onGone?.(before.filter(({ id }) => !left.has(id)))
      try {
        return { before, stored: await provider.replace(pageId, sent, fresh ? before : undefined) }
      } catch (error) {
        if (!isOvertaken(error) || tries === MOST_TRIES) throw error
        return write(tries + 1)
      }
    }

    const writing = list.run<readonly Row[]>({
      after: 'all',
      change,
      async send() {
        const { before, stored } = await write()
        if (stored === before) return before
        // Redo may bring back a row that could not be made at first.
        for (const { id } of sent) refused.delete(id)
        if (!belongings) return stored
        const kept = new Set(stored.map(({ id }) => id))
        const complete = stored.map((row, place) => {
          const from = sent[place]?.id ?? row.id
          return belongings.copy(kept.has(from) ? row.id : from, row)
        })
        for (const { id } of before) if (!kept.has(id)) belongings.remove(id)
        return complete
      },
      land(stored) {
        // The reply keeps the order sent, so a server may give new ids and every row is still known.
        if (stored.length === sent.length)
          ids.rename(stored.map(({ id }, place) => [sent[place]?.id ?? id, id]))
        followMoved(stored)
        const shown = new Set(list.cached()?.map(({ id }) => id))
        for (const [id, { change }] of refused) if (!shown.has(id)) settleRefused(change)
        return () => stored
      },
      reread: () => false,
    })
    return writing.finally(() => parts.settled?.())
  }

  /** The rows with those that have gone as they were last seen: somebody may have changed them unnoticed. */
  function asLastSeen(rows: readonly Row[], gone: readonly Row[]) {
    const left = new Map(gone.map((row) => [row.id, row]))
    const known = rows.map((row) => {
      const id = ids.current(row.id)
      const seen = left.get(id)
      left.delete(id)
      return seen ?? row
    })
    return [...known, ...left.values()]
  }

  const carrying = (
    change: Change<Row>,
    { id = randomId(), late = false, onGone }: Carrying<Row> = {},
  ): Attempt<readonly Row[]> => ({
    send: () => put((rows) => carried(rows, change, late), true, onGone),
    kept: {
      id,
      describe: () => ({
        id,
        list: JSON.stringify(queryKey),
        before: null,
        after: null,
        rows: packed(change, ids.current),
      }),
    },
  })

  return {
    noteMade,
    left: (change, id) => carrying(unpacked<Row>(change), { id, late: true }),
    replace: asWrite((rows) => ({ send: () => put(() => rows, false) })),

    reorder: asWrite((order) => {
      const before = list.cached() ?? []
      return carrying({ before, after: inOrder(before, order.map(ids.current)) })
    }),

    carry(change, callbacks) {
      const before = list.cached() ?? []
      const taken = { before, after: before }
      if (carried(before, change) === before) {
        callbacks?.onSuccess?.(before)
        return taken
      }
      const onGone = (gone: readonly Row[]) => (taken.before = asLastSeen(taken.before, gone))
      send(carrying(change, { onGone }), callbacks)
      taken.after = list.cached() ?? []
      return taken
    },

    wouldChange(change) {
      const rows = list.cached() ?? []
      return carried(rows, change) !== rows
    },

    join: (first, second) => ({ before: carried(second.before, turned(first)), after: second.after }),
  }
}
