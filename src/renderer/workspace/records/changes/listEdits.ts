import { randomId } from '@/lib/ids'
import { carryList, turned } from '../merge/carryList'
import { holds } from '../merge/carryRow'
import { inOrder, same } from '../rows'
import { isOvertaken } from '../sending/answers'
import { MANNERS, type Origin } from '../sending/origin'
import { settleRefused, settleTarget } from '../sending/refused'
import { asWrite, send, type Attempt } from '../sending/send'
import type { ListChange, RecordRow, Turn, Write } from '../types'
import type { PageParts } from './parts'
import type { ListEdit } from './rowChange'

/** How often a list is made anew from what somebody else has left. Then the user decides: theirs must not get lost. */
const MOST_TRIES = 8

/** Changes to a page's whole list, which take one request and are one step for the server. */
export interface ListEdits<Row extends RecordRow> {
  /** Makes the given rows the page's rows, whatever it holds. It does not outlive the page. */
  replace: Write<readonly Row[], unknown>
  /** Takes the ids in their new order; rows that the caller does not know yet stay. */
  reorder: Write<readonly string[], unknown>
  /** Makes of the rows on screen what `after` says of them; rows that the caller does not know yet stay. */
  rewrite: Write<ListChange<Row>, unknown>
  /** Takes an edit back on the rows as they are now. Answers what that changes, to be taken back in its turn. */
  takeBack: (edit: ListChange<Row>) => ListChange<Row>
  /** Whether there is anything left of an edit to take back. */
  canTakeBack: (edit: ListChange<Row>) => boolean
  /** Two edits as one, whatever somebody else did between them. */
  join: (first: ListChange<Row>, second: ListChange<Row>) => ListChange<Row>
}

interface Putting<Row> {
  /** The list is read again just before. */
  fresh?: boolean
  /** Gets the rows as the server has them just before. */
  onRead?: ((rows: readonly Row[]) => void) | undefined
  /** Gets the rows that go, as they last stood. */
  onGone?: ((rows: readonly Row[]) => void) | undefined
  turn?: Turn | undefined
}

export function createListEdits<Row extends RecordRow>(parts: PageParts<Row>) {
  const { pageId, provider, written, next, belongings } = parts
  const { ids, list, refused, rewritten, rowOf, carryRow, changed } = parts
  /** How rows looked that the server has made by itself, by their ids. */
  const made = new Map<string, Row>()

  function noteMade(rows: readonly Row[]) {
    for (const row of next ? rows : []) {
      const id = next?.(row)
      const child = id && !made.has(id) && rowOf(id, rows)
      if (child) made.set(id, child)
    }
  }

  function carried(rows: readonly Row[], change: ListChange<Row>, origin: Origin): readonly Row[] {
    const manner = MANNERS[origin]
    const children = new Set<string>()
    const result = carryList(rows, change, {
      current: ids.current,
      edit(row, before, after) {
        const edited = changed(row, carryRow(row, before, after, manner))
        const child = next?.(row)
        if (child && !next?.(edited)) children.add(child)
        return edited
      },
      goes: (row, before) => manner.clears || holds(row, before, written, rewritten.get(ids.key(row.id))),
      // Changes that come after it name the rows of a file by the ids that these had in the page before.
      met: origin === 'resumed' ? (id, now) => ids.rename([[id, now]]) : undefined,
    })
    if (children.size === 0) return result
    // What the server made from a row goes with its cause, unless it was there before or somebody has touched it.
    const stays = (row: Row) => rowOf(row.id, change.after) || !same(row, made.get(row.id))
    const kept = rows.filter((row) => children.has(row.id) && stays(row))
    return [...result.filter(({ id }) => !children.has(id)), ...kept]
  }

  /** Puts a whole list in place of the page's rows, when all other writes have settled. */
  function put(
    change: (rows: readonly Row[]) => readonly Row[],
    { fresh = false, onRead, onGone, turn }: Putting<Row> = {},
  ): Promise<readonly Row[]> {
    let sent: readonly Row[] = []

    async function write(tries = 1): Promise<{ before: readonly Row[]; stored: readonly Row[] }> {
      const before = fresh || belongings ? await provider.list(pageId) : []
      if (fresh) noteMade(before)
      onRead?.(before)
      sent = change(before)
      if (fresh && sent === before) return { before, stored: before }
      const left = new Set(sent.map(({ id }) => id))
      onGone?.(before.filter(({ id }) => !left.has(id)))
      try {
        return { before, stored: await provider.replace(pageId, sent, fresh ? before : undefined, turn) }
      } catch (error) {
        if (!isOvertaken(error) || tries === MOST_TRIES) throw error
        return write(tries + 1)
      }
    }

    return list.run<readonly Row[]>({
      after: 'all',
      change,
      async send() {
        const { before, stored } = await write()
        if (stored === before) return before
        // One that came back may have been away when its next one was made.
        noteMade(stored)
        const left = new Set(sent.map(({ id }) => id))
        for (const { id } of before) if (!left.has(id)) settleTarget(id)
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
        const shown = new Set(list.cached()?.map(({ id }) => id))
        for (const [id, { question }] of refused) if (question && !shown.has(id)) settleRefused(question)
        return () => stored
      },
      reread: () => false,
    })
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

  const editList = (
    change: ListEdit<Row>,
    key = randomId(),
    onGone?: Putting<Row>['onGone'],
  ): Attempt<readonly Row[]> =>
    parts.attempt(change, key, (origin) =>
      put((rows) => carried(rows, change, origin), {
        fresh: true,
        onRead: (rows) => (change.over = rows),
        onGone,
        turn: change.turn,
      }),
    )

  const api: ListEdits<Row> = {
    replace: asWrite((rows) => ({ send: () => put(() => rows) })),

    reorder: asWrite((order) => {
      const before = list.cached() ?? []
      return editList({ kind: 'list', before, after: inOrder(before, order.map(ids.current)) })
    }),

    rewrite: asWrite((change) => {
      const rows = list.cached() ?? []
      if (carried(rows, change, 'made') === rows) return { send: () => Promise.resolve(rows) }
      return editList({ kind: 'list', ...change })
    }),

    takeBack(edit) {
      const before = list.cached() ?? []
      const { turn } = turned(edit)
      const taken = { before, after: before, turn }
      if (carried(before, turned(edit), 'turned') === before) return taken
      const onGone = (gone: readonly Row[]) => (taken.before = asLastSeen(taken.before, gone))
      const change: ListEdit<Row> = {
        kind: 'list',
        turn,
        before: edit.after,
        // What went with an edit that is still under way is known only then.
        get after() {
          return edit.before
        },
      }
      send(editList(change, undefined, onGone), {}, 'turned')
      taken.after = list.cached() ?? []
      return taken
    },

    canTakeBack(edit) {
      const rows = list.cached() ?? []
      return carried(rows, turned(edit), 'turned') !== rows
    },

    join: (first, second) => ({
      before: carried(second.before, turned(first), 'turned'),
      after: second.after,
    }),
  }
  return { ...api, editList, noteMade }
}
