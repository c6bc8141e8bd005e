import { randomId } from '@/lib/ids'
import { carryList, turned } from '../merge/carryList'
import { holds } from '../merge/carryRow'
import { inOrder, without } from '../rows'
import { isOvertaken } from '../sending/answers'
import { MANNERS, type Origin } from '../sending/origin'
import { withdrawRefused, withdrawTarget } from '../sending/refused'
import { asWrite, send, type Attempt } from '../sending/send'
import type { ListChange, RecordRow, Turn, Write } from '../types'
import type { PageParts } from './parts'
import { createNextRows } from './nextRows'
import type { ListEdit } from './rowChange'

/** So often a list is made anew of what somebody else has left. Then the user is asked: theirs must not get lost. */
const ASKED_AFTER = 8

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
  turn?: Turn | undefined
  /** Whether the rows do not show the change although it was made on them: they are not those that it was meant for. */
  isBaseless?: ((sent: readonly Row[]) => boolean) | undefined
  /** Gets the rows as the server has them just before, and as they are sent. */
  onSend?: ((before: readonly Row[], sent: readonly Row[]) => void) | undefined
}

export function createListEdits<Row extends RecordRow>(parts: PageParts<Row>) {
  const { pageId, provider, written, belongings } = parts
  const { ids, list, refused, rewritten, rowOf, carryRow, changed } = parts
  const { note: noteMade, withoutNext } = createNextRows(parts)

  function carried(rows: readonly Row[], change: ListChange<Row>, origin: Origin): readonly Row[] {
    const manner = MANNERS[origin]
    const result = carryList(rows, change, {
      current: ids.current,
      edit: (row, before, after) => changed(row, carryRow(row, before, after, manner)),
      goes: (row, before) => manner.clears || holds(row, before, written, rewritten.get(ids.key(row.id))),
      // Changes that come after it name the rows of a file by the ids that these had in the page before.
      met: origin === 'resumed' ? (id, now) => ids.rename([[id, now]]) : undefined,
    })
    return withoutNext(rows, result, ({ id }) => rowOf(id, change.after) !== undefined)
  }

  /** The changes that are under way. It fails with the first of them that does. */
  let underWay: Promise<unknown> | undefined

  /** Puts a whole list in place of the page's rows, when all other writes have settled. */
  function put(
    change: (rows: readonly Row[]) => readonly Row[],
    { turn, isBaseless, onSend }: Putting<Row> = {},
  ): Promise<readonly Row[]> {
    const earlier = underWay
    let sent: readonly Row[] = []
    /** The reply keeps the order sent, so a server may give new ids and every row is still known. */
    const isWhole = (stored: readonly Row[]) => stored.length === sent.length

    async function write(tries = 1): Promise<{ before: readonly Row[]; stored: readonly Row[] }> {
      const before = await provider.list(pageId)
      noteMade(before)
      sent = change(before)
      // Where what it was made upon has just been refused, it is refused with that.
      if (earlier && isBaseless?.(sent)) await earlier
      onSend?.(before, sent)
      if (sent === before) return { before, stored: before }
      try {
        return { before, stored: await provider.replace(pageId, sent, before, turn) }
      } catch (error) {
        if (!isOvertaken(error) || tries === ASKED_AFTER) throw error
        return write(tries + 1)
      }
    }

    const run = list.run<readonly Row[]>({
      after: 'all',
      change,
      async send() {
        const { before, stored } = await write()
        if (stored === before) return before
        // One that came back may have been away when its next one was made.
        noteMade(stored)
        for (const { id } of without(before, sent)) withdrawTarget(id)
        // Redo may bring back a row that could not be made at first.
        for (const { id } of sent) refused.delete(id)
        if (!belongings) return stored
        const kept = new Set(stored.map(({ id }) => id))
        const complete = stored.map((row, place) => {
          const from = (isWhole(stored) && sent[place]?.id) || row.id
          return belongings.copy(kept.has(from) ? row.id : from, row)
        })
        for (const { id } of without(before, stored)) belongings.remove(id)
        return complete
      },
      land(stored) {
        if (isWhole(stored)) ids.rename(stored.map(({ id }, place) => [sent[place]?.id ?? id, id]))
        for (const { row, question } of refused.values())
          if (row && question && !rowOf(row.id, change([row]))) withdrawRefused(question)
        return () => stored
      },
      reread: () => false,
    })
    const all = Promise.all([earlier, run])
    const rest = () => {
      if (underWay === all) underWay = undefined
    }
    underWay = all
    all.then(rest, rest)
    return run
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
    onSend?: Putting<Row>['onSend'],
  ): Attempt<readonly Row[]> =>
    parts.attempt(change, key, (origin) =>
      put((rows) => carried(rows, change, origin), {
        turn: change.turn,
        isBaseless: change.turn && ((sent) => carried(sent, turned(change), 'turned') === sent),
        onSend(before, sent) {
          change.over = before
          onSend?.(before, sent)
        },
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
      if (!api.canTakeBack(edit)) return taken
      const onSend: Putting<Row>['onSend'] = (rows, sent) =>
        (taken.before = asLastSeen(taken.before, without(rows, sent)))
      const change: ListEdit<Row> = {
        kind: 'list',
        turn,
        before: edit.after,
        // What went with an edit that is still under way is known only then.
        get after() {
          return edit.before
        },
      }
      send(editList(change, undefined, onSend), {}, 'turned')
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
  return { ...api, editList, noteMade, underWay: () => underWay }
}
