import { randomId } from '@/lib/ids'
import { mergeList, inverse } from '../merge/mergeList'
import { isUnchanged } from '../merge/mergeRow'
import { inOrder, without } from '../rows'
import { isConflict } from '../sending/errors'
import { CONFLICT_POLICY, type Origin } from '../sending/conflictPolicy'
import { withdrawRefused, withdrawTarget } from '../sending/refused'
import { asMutation, send, type Attempt } from '../sending/send'
import type { ListChange, RecordRow, Turn, Mutation } from '../types'
import type { ChangeContext } from './changeContext'
import { createNextRows } from './nextRows'
import type { ListEdit } from './rowChange'

/**
 * How often a list is merged again after a conflict. After that the user is asked, since the changes of others must not
 * be lost.
 */
const MAX_TRIES = 8

/** Changes to a page's whole list, which take one request and are one step for the server. */
export interface ListEdits<Row extends RecordRow> {
  /** Replaces all rows of the page. If the window closes first, the change is lost. */
  replace: Mutation<readonly Row[], unknown>
  /** Takes the ids in their new order; rows that the caller does not know yet stay. */
  reorder: Mutation<readonly string[], unknown>
  /** Applies the difference between `before` and `after`. Rows that the caller does not know yet stay. */
  rewrite: Mutation<ListChange<Row>, unknown>
  /** Takes an edit back on the rows as they are now. Answers what that changes, to be taken back in its turn. */
  revert: (edit: ListChange<Row>) => ListChange<Row>
  /** Whether there is anything left of an edit to take back. */
  canRevert: (edit: ListChange<Row>) => boolean
  /** Two edits as one, whatever somebody else did between them. */
  squash: (first: ListChange<Row>, second: ListChange<Row>) => ListChange<Row>
}

interface Putting<Row> {
  turn?: Turn | undefined
  /** Whether the rows do not show the change although it was made on them: they are not those that it was meant for. */
  isBaseless?: ((sent: readonly Row[]) => boolean) | undefined
  /** Gets the rows as the server has them just before, and as they are sent. */
  onSend?: ((before: readonly Row[], sent: readonly Row[]) => void) | undefined
}

export function createListEdits<Row extends RecordRow>(context: ChangeContext<Row>) {
  const { pageId, provider, written, attachments } = context
  const { ids, list, refused, rewritten, rowOf, mergeRow, changed } = context
  const { note: noteMade, withoutNext } = createNextRows(context)

  function merged(rows: readonly Row[], change: ListChange<Row>, origin: Origin): readonly Row[] {
    const policy = CONFLICT_POLICY[origin]
    const result = mergeList(rows, change, {
      current: ids.current,
      edit: (row, before, after) => changed(row, mergeRow(row, before, after, policy)),
      goes: (row, before) =>
        policy.clears || isUnchanged(row, before, written, rewritten.get(ids.key(row.id))),
      // Changes that come after it name the rows of a file by the ids that these had in the window before.
      met: origin === 'resumed' ? (id, now) => ids.rename([[id, now]]) : undefined,
    })
    return withoutNext(rows, result, ({ id }) => rowOf(id, change.after) !== undefined)
  }

  /** The changes that are under way. It fails with the first of them that does. */
  let pending: Promise<unknown> | undefined

  /** Puts a whole list in place of the page's rows, when all other writes have settled. */
  function put(
    apply: (rows: readonly Row[]) => readonly Row[],
    { turn, isBaseless, onSend }: Putting<Row> = {},
  ): Promise<readonly Row[]> {
    const earlier = pending
    let sent: readonly Row[] = []
    /** The reply keeps the order sent, so a server may give new ids and every row is still known. */
    const isWhole = (stored: readonly Row[]) => stored.length === sent.length

    async function write(tries = 1): Promise<{ before: readonly Row[]; stored: readonly Row[] }> {
      const before = await provider.list(pageId)
      noteMade(before)
      sent = apply(before)
      // Where what it was made upon has just been refused, it is refused with that.
      if (earlier && isBaseless?.(sent)) await earlier
      onSend?.(before, sent)
      if (sent === before) return { before, stored: before }
      try {
        return { before, stored: await provider.replace(pageId, sent, before, turn) }
      } catch (error) {
        if (!isConflict(error) || tries === MAX_TRIES) throw error
        return write(tries + 1)
      }
    }

    const run = list.run<readonly Row[]>({
      after: 'all',
      optimistic: apply,
      async send() {
        const { before, stored } = await write()
        if (stored === before) return before
        // One that came back may have been away when its next one was made.
        noteMade(stored)
        for (const { id } of without(before, sent)) withdrawTarget(id)
        // Redo may bring back a row that could not be made at first.
        for (const { id } of sent) refused.delete(id)
        if (!attachments) return stored
        const kept = new Set(stored.map(({ id }) => id))
        const complete = stored.map((row, place) => {
          const from = (isWhole(stored) && sent[place]?.id) || row.id
          return attachments.copy(kept.has(from) ? row.id : from, row)
        })
        for (const { id } of without(before, stored)) attachments.remove(id)
        return complete
      },
      confirm(stored) {
        if (isWhole(stored)) ids.rename(stored.map(({ id }, place) => [sent[place]?.id ?? id, id]))
        for (const { row, question } of refused.values())
          if (row && question && !rowOf(row.id, apply([row]))) withdrawRefused(question)
        return () => stored
      },
      refetch: () => false,
    })
    const all = Promise.all([earlier, run])
    const rest = () => {
      if (pending === all) pending = undefined
    }
    pending = all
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
    context.attempt(change, key, (origin) =>
      put((rows) => merged(rows, change, origin), {
        turn: change.turn,
        isBaseless: change.turn && ((sent) => merged(sent, inverse(change), 'undone') === sent),
        onSend(before, sent) {
          change.over = before
          onSend?.(before, sent)
        },
      }),
    )

  const api: ListEdits<Row> = {
    replace: asMutation((rows) => ({ send: () => put(() => rows) })),

    reorder: asMutation((order) => {
      const before = list.cached() ?? []
      return editList({ kind: 'list', before, after: inOrder(before, order.map(ids.current)) })
    }),

    rewrite: asMutation((change) => {
      const rows = list.cached() ?? []
      if (merged(rows, change, 'made') === rows) return { send: () => Promise.resolve(rows) }
      return editList({ kind: 'list', ...change })
    }),

    revert(edit) {
      const before = list.cached() ?? []
      const { turn } = inverse(edit)
      const taken = { before, after: before, turn }
      if (!api.canRevert(edit)) return taken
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
      send(editList(change, undefined, onSend), {}, 'undone')
      taken.after = list.cached() ?? []
      return taken
    },

    canRevert(edit) {
      const rows = list.cached() ?? []
      return merged(rows, inverse(edit), 'undone') !== rows
    },

    squash: (first, second) => ({
      before: merged(second.before, inverse(first), 'undone'),
      after: second.after,
    }),
  }
  return { ...api, editList, noteMade, pending: () => pending }
}
