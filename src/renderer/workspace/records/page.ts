import { queryClient } from '@/lib/queryClient'
import { randomId } from '@/lib/ids'
import { createCreations } from './changes/creations'
import { createEdits } from './changes/edits'
import { fromKept, type KeptChange } from './changes/keptChange'
import { createListEdits, type ListEdits } from './changes/listEdits'
import { createMoves, type Neighbour } from './changes/moves'
import { createParts } from './changes/parts'
import { createRemovals } from './changes/removals'
import type { Edit, RowChange } from './changes/rowChange'
import type { RowIdStore } from './ids'
import { holds } from './merge/carryRow'
import type { PageOptions } from './options'
import { resume } from './sending/resume'
import { titleOf } from './rows'
import { asWrite, type Attempt } from './sending/send'
import type { ListChange, Patch, RecordRow, Write } from './types'

/*
 * The way of a change, from the page to the server:
 *
 *   a call of this page          `update.mutate({ id, patch })`
 *   → what changes, as data      `changes/rowChange.ts`; beside it one file for each kind, which knows how it is sent
 *   → the road to the server     `sending/send.ts` sees it to its end. What is refused waits in `refused.ts` for the
 *                                user to decide; what has no answer when the window goes is kept by `unsent.ts`, and
 *                                taken up by `resume.ts` when the next page reads the list
 *   → its place in the list      `rowList.ts` shows it at once, has it wait for earlier ones, and takes it back alone
 *                                when it fails
 *
 * By then the rows may have moved on: after an undo, a restart, or a change in another window. `merge/` carries the
 * change over to them as they are now, and `sending/origin.ts` says what counts more where both have written.
 *
 * For somebody who edits a cell that means:
 *
 *   it is edited                 it shows at once, and the server is sent this one field
 *   the server refuses           the cell goes back alone; what was typed can be copied, or made again on the row as it is
 *   another window has written   ours stands; of a list or long text the server says so, and what both wrote is joined
 *   Ctrl+Z is pressed            the edit is made the other way round, and leaves alone what others have changed since
 */

interface RowUpdate<Row> {
  id: string
  patch: Patch<Row>
  /** The row that the patch was made from, such as the one on screen; by default the row as it is at this moment. */
  seen?: Row | undefined
}

interface Destination<Row> {
  row: Row
  toPageId: string
}

interface Moving<Row> extends Write<Destination<Row>, Row | null> {
  /** Answers which row leaves, by its key. */
  mutate: (...call: Parameters<Write<Destination<Row>, Row | null>['mutate']>) => string
}

/** Whoever names the key of a write keeps it until it is taken, and may send it again: it counts once. */
export interface Keyed {
  key?: string | undefined
}

/** The rows of one page: every read of them and every write to them goes through here. */
export interface RecordPage<Row extends RecordRow> extends ListEdits<Row>, Neighbour<Row> {
  ids: RowIdStore
  /** The rows at this moment, which the screen may not show yet. */
  rows: () => readonly Row[]
  read: () => Promise<Row[]>
  create: Write<Row, Row>
  update: Write<RowUpdate<Row>, Row | null>
  delete: Write<string, null>
  move: Moving<Row>
  /** Makes a row that shows only once the server has it. `from`: a deleted one, which may come back as it was instead. */
  file: Write<{ row: Row; from?: string | undefined } & Keyed, Row>
  /** Makes an edit, and answers what it has changed at once, to be taken back. One that moves a row answers which. */
  record: (edit: () => unknown) => ListChange<Row>
  /** Changes rows as the server has them, without waiting for anything that is being written. */
  amend: (patchOf: (row: Row) => Partial<Row>) => Promise<void>
  /** The id by which the server knows a row, once it does. */
  stored: (id: string) => Promise<string>
  /** Adds to what only the server writes; answers nothing when the row is gone. */
  add: Write<{ id: string; amount: number } & Keyed, Row | null>
  /** Whether a row still says all that an earlier state of it said. */
  holds: (row: Row, earlier: Row) => boolean
}

const NONE: readonly never[] = []

/** What a caller keeps under a key of its own is not kept a second time. */
const keptBy = <Result>(key: string | undefined, attempt: Attempt<Result>): Attempt<Result> =>
  key === undefined ? attempt : { ...attempt, kept: undefined }

export function createPage<Row extends RecordRow>(options: PageOptions<Row>): RecordPage<Row> {
  const { pageId, provider, queryKey, written, fromWire, oldNames, fit } = options
  const parts = createParts(options)
  const { ids, list, rowOf, storedId } = parts
  const { create, reserve } = createCreations(parts)
  const { edit, add, amend } = createEdits(parts)
  const { remove, erase } = createRemovals(parts)
  const { editList, noteMade, underWay, ...listEdits } = createListEdits(parts)
  const { canTakeBack, takeBack } = listEdits
  const { move, giveBack, turnMove } = createMoves(parts, { erase, editList, underWay, canTakeBack })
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
        return add(change, key)
      case 'list':
        return editList(change, key)
    }
  }

  /** Before the list is read, what an earlier page could not send is made on it. */
  const resumeAll = () =>
    resume(
      JSON.stringify(queryKey),
      (kept, key) => {
        const change = fromKept(kept as KeptChange<Row>, { blank, oldNames })
        return change && attemptOf(change, key)
      },
      {
        prepare: async () => queryClient.setQueryData<readonly Row[]>(queryKey, await fetchList()),
        blank,
        written,
      },
    )

  function editOf(id: string, patch: Partial<Row>, seen: Row | undefined): Edit<Row> {
    const fields = Object.keys(patch) as (keyof Row)[]
    const before = Object.fromEntries(seen ? fields.map((field) => [field, seen[field]]) : []) as Partial<Row>
    return { kind: 'edit', id, title: seen && titleOf(seen), before, after: patch }
  }

  /** What follows from a row that this page does not know waits until the row has been read. */
  function editUnread(id: string, patchOf: (row: Row) => Partial<Row>): Attempt<Row | null> {
    let own: Attempt<Row | null> | undefined
    return {
      async send(origin, asks) {
        const row = find(id, await fetchList())
        own = row && edit(editOf(id, patchOf(row), row))
        return own ? own.send(origin, asks) : null
      },
      taken: (origin) => own?.taken?.(origin),
    }
  }

  const moving = asWrite(({ row, toPageId }: Destination<Row>) => {
    if (toPageId === pageId) return { send: () => Promise.resolve(row) }
    const copy = { ...row, ...fit?.(row, pageId, toPageId), id: randomId('tmp-') }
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
    takeBack: (edit) => (edit.moved === undefined ? takeBack(edit) : turnMove(edit, edit.moved)),
    holds: (row, earlier) => holds(row, earlier, written),
    async read() {
      await resumeAll()
      const rows = await fetchList()
      noteMade(rows)
      return rows
    },

    create: asWrite((row) => create({ kind: 'create', row })),
    file: asWrite(({ row, key, from }) => keptBy(key, create({ kind: 'create', row, from }, key, true))),
    reserve,
    giveBack,
    lacks: (id) => list.cached() !== undefined && !find(id),
    stored: (id) =>
      list.run({
        after: [ids.key(id)],
        send: () => Promise.resolve(storedId(id)),
        reread: () => false,
      }),
    amend,
    update: asWrite(({ id, patch, seen }) => {
      const row = find(id)
      if (typeof patch !== 'function') return edit(editOf(id, patch, seen ?? row))
      return row ? edit(editOf(id, patch(row), row)) : editUnread(id, patch)
    }),
    delete: asWrite((id) => remove({ kind: 'remove', id, before: find(id) ?? {} })),
    move: {
      ...moving,
      mutate(variables, callbacks) {
        moving.mutate(variables, callbacks)
        return ids.key(variables.row.id)
      },
    },
    add: asWrite(({ id, amount, key }) => {
      if (amount === 0) return { send: () => Promise.resolve(null) }
      return keptBy(key, add({ kind: 'add', id, amount }, key))
    }),
  }
}
