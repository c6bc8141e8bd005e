import { queryClient } from '@/lib/queryClient'
import { randomId } from '@/lib/randomId'
import { createCreations } from './changes/creations'
import { createEdits } from './changes/edits'
import { deserializeChange, type SerializedChange } from './changes/serializedChange'
import { createListEdits, type ListEdits } from './changes/listEdits'
import { createMoves, type Neighbour } from './changes/moves'
import { createChangeContext } from './changes/changeContext'
import { createRemovals } from './changes/removals'
import { editOf, rowIdOf, type Creation, type Edit, type RowChange } from './changes/rowChange'
import type { RowIdStore } from './ids'
import { isUnchanged } from './merge/mergeRow'
import type { CollectionOptions } from './options'
import { resumedId } from './resumedRows'
import { CONFLICT_POLICY } from './sending/conflictPolicy'
import type { OutboxEntry } from './sending/outbox'
import { resume } from './sending/resume'
import { asMutation, type Attempt } from './sending/send'
import type { ListChange, Patch, RecordRow, Mutation } from './types'

/*
 * How a change gets from the screen to the server: an optimistic update, with an outbox that survives the window.
 *
 *   the screen calls             `update.mutate({ id, patch })`
 *   → the change as data         `changes/rowChange.ts` defines all kinds of changes. Each kind has a file beside it
 *                                that sends it
 *   → the outbox                 `sending/send.ts` keeps the change in `outbox.ts` until the server has confirmed it.
 *                                If the window closes or crashes first, `resume.ts` sends it from another window. A
 *                                change that fails waits in `refused.ts`, and `RefusedCard` asks the user whether to
 *                                send it again or to discard it
 *   → the list on screen         `optimisticList.ts` shows the change at once, sends it after earlier ones, retries it
 *                                while the server does not respond, and rolls it back alone when it fails
 *
 * By then the rows may have changed: through an undo, after a restart, or in another window. A write to a list, a map
 * or a long text tells the server which state it was made on, its `base`, as an ETag would. If the server has another
 * one by now, it reports a conflict (412). `merge/` then merges the change into the rows as they are now, and
 * `sending/conflictPolicy.ts` says which side wins. Plain values are simply overwritten.
 *
 * For somebody who edits a cell that means:
 *
 *   it is edited                 it shows at once, and only this field is sent to the server
 *   the server refuses it        the cell is rolled back alone; what was typed can be copied, or sent again
 *   another window has written   ours wins; in a list or a long text the changes of both are merged
 *   Ctrl+Z is pressed            the edit is reverted, and what others have changed since stays
 *
 * Stored data and requests use older names: `over` is the base, `turn` an undo or redo, `isTaken` means confirmed.
 */

interface RowUpdate<Row> {
  id: string
  patch: Patch<Row>
  /** The row that the patch was computed from, such as the one on screen. By default the row as it is now. */
  seen?: Row | undefined
}

interface Destination<Row> {
  row: Row
  toPageId: string
}

interface MoveMutation<Row> extends Mutation<Destination<Row>, Row | null> {
  /** Returns the key of the row that moves. */
  mutate: (...call: Parameters<Mutation<Destination<Row>, Row | null>['mutate']>) => string
}

/**
 * A write with an idempotency key. The caller stores the write until the server has confirmed it, and may send it again
 * with the same key: it is applied once.
 */
export interface Idempotent {
  key?: string | undefined
}

/** The rows of one page. All reads and writes go through here. */
export interface RowCollection<Row extends RecordRow> extends ListEdits<Row>, Neighbour<Row> {
  ids: RowIdStore
  /** Returns the current rows, which may not have been rendered yet. */
  rows: () => readonly Row[]
  read: () => Promise<Row[]>
  create: Mutation<Row, Row>
  update: Mutation<RowUpdate<Row>, Row | null>
  delete: Mutation<string, null>
  move: MoveMutation<Row>
  /**
   * Creates a row that shows only once the server has stored it. `from` is the id of a deleted row, which the server
   * may restore instead.
   */
  createUnseen: Mutation<{ row: Row; from?: string | undefined } & Idempotent, Row>
  /**
   * Runs an edit and returns the list before and after it, so that it can be reverted. An edit that moves a row to
   * another page must return that row's key.
   */
  record: (edit: () => unknown) => ListChange<Row>
  /**
   * Updates rows on the server, without waiting for pending writes. For a row that stays as it is, `patchOf` returns an
   * empty object. With `containing`, only the rows that contain this id are read.
   */
  updateAll: (patchOf: (row: Row) => Partial<Row>, containing?: string) => Promise<void>
  /** Resolves to the server's id of a row, once it has been stored. */
  whenStored: (id: string) => Promise<string>
  /**
   * Adds to a number that only the server writes, such as logged time. Resolves to null when the row has been deleted.
   */
  addTime: Mutation<{ id: string; amount: number } & Idempotent, Row | null>
  /**
   * An outbox entry for text that is still being typed, so it is not sent yet. `latest` returns the change that would
   * save all of it.
   */
  draftEntry: (id: string, latest: () => Creation<Row> | Edit<Row>) => OutboxEntry
  /** Whether a row still has all the values of an earlier state. */
  isUnchanged: (row: Row, earlier: Row) => boolean
}

const NONE: readonly never[] = []

/** A caller with its own key stores the write itself, so it does not go into the outbox as well. */
const storedByCaller = <Result>(key: string | undefined, attempt: Attempt<Result>): Attempt<Result> =>
  key === undefined ? attempt : { ...attempt, entry: undefined }

export function createRowCollection<Row extends RecordRow>(
  options: CollectionOptions<Row>,
): RowCollection<Row> {
  const { pageId, provider, queryKey, written, fromWire, oldNames, remapIds } = options
  const context = createChangeContext(options)
  const { ids, list, rowOf, storedId } = context
  const { create, reserve } = createCreations(context)
  const { edit, addTime, updateAll } = createEdits(context)
  const { remove, erase } = createRemovals(context)
  const { editList, isMade, noteNextRows, pending, ...listEdits } = createListEdits(context)
  const { canRevert, revert } = listEdits
  const { move, moveBack, revertMove } = createMoves(context, { erase, editList, pending, canRevert })
  const blank = fromWire({})
  const find = (id: string, rows = list.cached()) => rowOf(id, rows)
  const rows = () => list.cached() ?? NONE
  const fetchList = () => list.read(() => provider.list(pageId))

  function attemptOf(change: RowChange<Row>, key: string): Attempt<unknown> {
    switch (change.kind) {
      case 'create':
        return create(change, key)
      case 'edit':
        return edit(change, key)
      case 'remove':
        return remove(change, key)
      case 'move':
        return move(change, key)
      case 'add':
        return addTime(change, key)
      case 'list':
        return editList(change, key)
    }
  }

  /** Whether a change of an earlier window was made already, or its row is gone. */
  function isObsolete(change: RowChange<Row>): boolean {
    if (change.kind === 'list') return isMade(change)
    const row = find(rowIdOf(change) ?? '')
    if (change.kind === 'remove' || change.kind === 'move') return !row
    if (change.kind !== 'edit' || !row) return false
    return Object.keys(context.mergeRow(row, change.before, change.after, CONFLICT_POLICY.made)).length === 0
  }

  const restores = (change: RowChange<Row>, id: string) =>
    change.kind === 'list' &&
    !find(id) &&
    change.after.some((row) => row.id === id && !change.before.includes(row))

  /**
   * Sends the changes that an earlier window could not send. They start before the list is read, so that it includes
   * them.
   */
  const resumeAll = () =>
    resume(
      JSON.stringify(queryKey),
      (serialized, key) => {
        const change = deserializeChange(serialized as SerializedChange<Row>, { blank, oldNames })
        // Another window may have created the row since.
        if (change && 'id' in change) change.id = resumedId(change.id)
        return (
          change && {
            ...attemptOf(change, key),
            isObsolete: () => isObsolete(change),
            restores: (id) => restores(change, id),
          }
        )
      },
      {
        prepare: async () => queryClient.setQueryData<readonly Row[]>(queryKey, await fetchList()),
        blank,
        written,
      },
    )

  /** A patch that is computed from a row that is not loaded yet waits until the row has been read. */
  function editUnread(id: string, patchOf: (row: Row) => Partial<Row>): Attempt<Row | null> {
    let attempt: Attempt<Row | null> | undefined
    return {
      async send(origin, asks) {
        const row = find(id, await fetchList())
        attempt = row && edit(editOf(id, patchOf(row), row))
        return attempt ? attempt.send(origin, asks) : null
      },
      onConfirmed: (origin) => attempt?.onConfirmed?.(origin),
    }
  }

  const moveMutation = asMutation(({ row, toPageId }: Destination<Row>) => {
    if (toPageId === pageId) return { send: () => Promise.resolve(row) }
    const copy = { ...row, ...remapIds?.(row, pageId, toPageId), id: randomId('tmp-') }
    return move({ kind: 'move', row, copy, toPageId })
  })

  return {
    ...listEdits,
    ids,
    rows,
    record(edit) {
      const before = rows()
      const moved = edit()
      return { before, after: rows(), moved: typeof moved === 'string' ? moved : undefined }
    },
    revert: (edit) => (edit.moved === undefined ? revert(edit) : revertMove(edit, edit.moved)),
    draftEntry: context.createEntry,
    isUnchanged: (row, earlier) => isUnchanged(row, earlier, written),
    async read() {
      await resumeAll()
      const rows = await fetchList()
      noteNextRows(rows)
      return rows
    },

    create: asMutation((row) => create({ kind: 'create', row })),
    createUnseen: asMutation(({ row, key, from }) =>
      storedByCaller(key, create({ kind: 'create', row, from }, key, true)),
    ),
    reserve,
    moveBack,
    isMissing: (id) => list.cached() !== undefined && !find(id),
    whenStored: (id) =>
      list.run({
        after: [ids.key(id)],
        send: () => Promise.resolve(storedId(id)),
        refetch: () => false,
      }),
    updateAll,
    update: asMutation(({ id, patch, seen }) => {
      const row = find(id)
      if (typeof patch !== 'function') return edit(editOf(id, patch, seen ?? row))
      return row ? edit(editOf(id, patch(row), row)) : editUnread(id, patch)
    }),
    delete: asMutation((id) => remove({ kind: 'remove', id, before: find(id) ?? {} })),
    move: {
      ...moveMutation,
      mutate(variables, callbacks) {
        moveMutation.mutate(variables, callbacks)
        return ids.key(variables.row.id)
      },
    },
    addTime: asMutation(({ id, amount, key }) => {
      if (amount === 0) return { send: () => Promise.resolve(null) }
      return storedByCaller(key, addTime({ kind: 'add', id, amount }, key))
    }),
  }
}
