import { findAccountId } from '@/lib/server/account'
import { queryClient } from '@/lib/queryClient'
import { randomId } from '@/lib/ids'
import { carryRow, holds, type RowChange, type WrittenFields } from './merge/change'
import { createRowIds, type RowIdStore } from './ids'
import { createRowList, type RowList, type RefusedRow } from './rowList'
import { createPageWrites } from './pageWrites'
import { createRowWrites } from './rowWrites'
import type { Change, Patch, RecordProvider, RecordRow, Write, WriteCallbacks } from './types'
import { takeUnsent, unsentIn } from './sending/unsent'
import type { Wire } from './wire/wireForm'
import { askAgain, asWrite, send, type Attempt } from './sending/write'

/*
 * The way of a change, from the page to the server:
 *
 * 1. `rowWrites.ts` makes it of a call that concerns one row, `pageWrites.ts` of one that concerns the whole list.
 * 2. `write.ts` follows it to its end. What the server refuses waits in `refused.ts` for the user to decide; what has
 *    no answer when the window goes is kept by `unsent.ts`, and made again by the next page that reads the list.
 * 3. `rowList.ts` shows it at once, has it wait for earlier ones and takes it back alone when it fails.
 *
 * By then the rows may have moved on: after an undo, a restart, or a change in another window. `change.ts` carries the
 * change over to them as they are now.
 */

/** What this machine keeps under a row's id, such as a picture. */
interface Belongings<Row> {
  /** Copies it from the id that the row had before, also after its removal; answers the row as it now stands. */
  copy: (fromId: string, row: Row) => Row
  /** As `copy`, where the id before is no longer in use. */
  move: (fromId: string, row: Row) => Row
  remove: (id: string) => void
}

export type PageOf<Row extends RecordRow> = (pageId: string) => RecordPage<Row>

export interface PageOptions<Row extends RecordRow> {
  pageId: string
  provider: RecordProvider<Row>
  queryKey: readonly string[]
  written: WrittenFields<Row>
  toWire: (row: Row) => Wire
  /** What a change brings along until the server's own value is read. */
  stamp?: ((row: Row, patch: Partial<Row>, now: string) => Partial<Row>) | undefined
  /**
   * Completes what a change does to a row that somebody else has changed since, such as a total that both of them move.
   */
  joins?:
    ((patch: Partial<Row>, row: Row, before: Partial<Row>, after: Partial<Row>) => Partial<Row>) | undefined
  /** Runs after a change to a row, taken or refused; without a patch after a deletion or a change to the whole list. */
  settled?: ((patch?: Partial<Row>) => void) | undefined
  /**
   * Runs once the server has taken a change to one row, also one that an earlier page has left behind. Undo, files and
   * examples change the whole list, and are none. When the page goes before what it answers is done, the next one runs
   * it `again`.
   */
  taken?:
    | ((
        change: RowChange<Row>,
        pageId: string,
        pageOf: PageOf<Row>,
        again: boolean,
      ) => Promise<unknown> | undefined)
    | undefined
  /** Whether the server has changed other rows of the page, too, when it made a row `stored`. */
  spreads?: ((patch: Partial<Row>, stored: Row) => boolean) | undefined
  /** The row that the server has made from another one, for as long as that stays as it is. */
  next?: ((row: Row) => string | null) | undefined
  /** Adds to what only the server writes. With the same key it counts once; null when the row is gone. */
  add?: ((id: string, amount: number, key: string) => Promise<Row | null>) | undefined
  belongings?: Belongings<Row> | undefined
  /**
   * Gets a row as it stands on the page that it moves to, before it leaves under the id that it had; also when undo
   * brings it back, and redo takes it away again.
   */
  moved?: ((row: Row, toPageId: string, from: string) => unknown) | undefined
  /** New rows stand at the top; without it, at the end. */
  newFirst?: boolean | undefined
  /** The rows of another page. */
  elsewhere: PageOf<Row>
}

interface MovedRow<Row> {
  copy: Row
  pageId: string
  /** Undo has brought it back; the other page keeps the copy. */
  isBack: boolean
}

/** What all writes to a page share. */
export interface PageParts<Row extends RecordRow> extends PageOptions<Row> {
  ids: RowIdStore
  list: RowList<Row>
  /** A row by any id that it ever had. */
  rowOf: (id: string, rows: readonly Row[] | undefined) => Row | undefined
  /** What a change does to the row as it is now. */
  carryRow: (row: Row, before: Partial<Row>, after: Partial<Row>, isNew?: boolean) => Partial<Row>
  /** The row with a patch and what that brings along; the very same row where there is nothing to patch. */
  changed: (row: Row, patch: Partial<Row>) => Row
  /** New rows that the server refused to make, by their ids. */
  refused: Map<string, RefusedRow<Row>>
  /** The rows that have moved from here, by the ids that they had. */
  away: Map<string, MovedRow<Row>>
}

interface RowUpdate<Row> {
  id: string
  patch: Patch<Row>
  /** The row that the patch was made from, such as the one on screen; by default the row as it is at this moment. */
  seen?: Row | undefined
}

/** Whoever names the key of a write keeps it until it is taken, and may send it again: it counts once. */
export interface Keyed {
  key?: string | undefined
}

/** The rows of one page: every read of them and every write to them goes through here. */
export interface RecordPage<Row extends RecordRow> {
  ids: RowIdStore
  /** The rows at this moment, which the screen may not show yet. */
  rows: () => readonly Row[]
  read: () => Promise<Row[]>
  create: Write<Row, Row>
  update: Write<RowUpdate<Row>, Row | null>
  delete: Write<string, null>
  /** `fields`: what is different about the row there. */
  move: Write<{ row: Row; toPageId: string; fields?: Partial<Row> | undefined }, Row | null>
  /** Makes a row that shows only once the server has it. */
  file: Write<{ row: Row } & Keyed, Row>
  /** Makes a row that comes from another page, where it is `from`; `again`: it may be here already. */
  take: (row: Row, from: string, key: string, again: boolean) => Promise<Row>
  /** Changes rows as the server has them, without waiting for anything that is being written. */
  amend: (patchOf: (row: Row) => Partial<Row>) => Promise<void>
  /** The id by which the server knows a row, once it does. */
  stored: (id: string) => Promise<string>
  /** Adds to what only the server writes; answers nothing when the row is gone. */
  add: Write<{ id: string; amount: number } & Keyed, Row | null>
  /** Makes the given rows the page's rows, whatever it holds. */
  replace: Write<readonly Row[], unknown>
  /** Takes the ids in their new order; rows that the caller does not know yet stay. */
  reorder: Write<readonly string[], unknown>
  /** Makes a change of some time ago on the rows as they are now. Answers what that changes, to be taken back. */
  carry: (change: Change<Row>, callbacks?: WriteCallbacks<unknown>) => Change<Row>
  /** Whether there is anything for `carry` to do. */
  wouldChange: (change: Change<Row>) => boolean
  /** Whether a row still says all that an earlier state of it said. */
  holds: (row: Row, earlier: Row) => boolean
  /** Two changes as one, whatever somebody else did between them. */
  join: (first: Change<Row>, second: Change<Row>) => Change<Row>
}

const NONE: readonly never[] = []

export function createPage<Row extends RecordRow>(options: PageOptions<Row>): RecordPage<Row> {
  const { pageId, provider, queryKey, written, joins, stamp } = options
  const ids = createRowIds()
  const refused = new Map<string, RefusedRow<Row>>()
  const list = createRowList<Row>({ ...options, refused })
  const parts: PageParts<Row> = {
    ...options,
    ids,
    list,
    refused,
    away: new Map(),
    rowOf: (id, rows) => rows?.find((row) => row.id === ids.current(id)),
    carryRow(row, before, after, isNew) {
      const patch = carryRow(row, before, after, written, isNew)
      return joins ? joins(patch, row, before, after) : patch
    },
    changed(row, patch) {
      if (Object.keys(patch).length === 0) return row
      return { ...row, ...patch, ...stamp?.(row, patch, new Date().toISOString()) }
    },
  }
  const { attempt, create, stored, amend } = createRowWrites(parts)
  const { noteMade, left: leftChange, ...changes } = createPageWrites(parts)
  /** Rows whose copies may be on the other page already: moved there again, they must not be there twice. */
  const moves = new Map<string, Attempt<Row | null>>()
  const find = (id: string, rows = list.cached()) => parts.rowOf(id, rows)

  function update(row: Row | undefined, id: string, patch: Partial<Row>) {
    const fields = Object.keys(patch) as (keyof Row)[]
    const before = Object.fromEntries(row ? fields.map((field) => [field, row[field]]) : []) as Partial<Row>
    return attempt({ before: { ...before, id }, after: { ...patch, id } })
  }

  function keyed(change: Parameters<typeof attempt>[0], key: string | undefined): Attempt<Row | null> {
    const own = attempt(change, key)
    return key === undefined ? own : { send: own.send }
  }

  const fetchList = () => list.read(() => provider.list(pageId))

  /**
   * Makes again what an earlier page could not send: before the list is read, and only where nobody has changed the
   * same thing since.
   */
  async function resume() {
    const name = JSON.stringify(queryKey)
    const left = unsentIn(name)
    if (left.length === 0) return
    const account = await findAccountId()
    if (!left.some((change) => change.account === account)) return
    const rows = await fetchList()
    queryClient.setQueryData<readonly Row[]>(queryKey, rows)
    for (const { refusal, rows: packed, ...change } of takeUnsent(name, account)) {
      const own: Attempt<unknown> = packed ? leftChange(packed, change.id) : attempt(change, change.id)
      const again = () => send(own, {}, true)
      if (refusal === undefined) again()
      else {
        own.wait?.(new Error(refusal))
        askAgain(own, refusal, again)
      }
    }
  }

  return {
    ...changes,
    ids,
    rows: () => list.cached() ?? NONE,
    holds: (row, earlier) => holds(row, earlier, written),
    async read() {
      await resume()
      const rows = await fetchList()
      noteMade(rows)
      return rows
    },

    create: asWrite((row) => attempt({ before: null, after: row }) as Attempt<Row>),
    file: asWrite(({ row, key }) => keyed({ before: null, after: row, unseen: true }, key) as Attempt<Row>),
    stored,
    amend,
    take: (row, from, key, again) => create(row, key, { again, unseen: true, from }),
    update: asWrite(({ id, patch, seen }) => {
      const row = find(id)
      if (typeof patch !== 'function') return update(seen ?? row, id, patch)
      if (row) return update(row, id, patch(row))
      return {
        async send(again, asks) {
          const unseen = find(id, await fetchList())
          return unseen ? update(unseen, id, patch(unseen)).send(again, asks) : null
        },
      }
    }),
    delete: asWrite((id) => attempt({ before: { ...find(id), id } as Row, after: null }) as Attempt<null>),
    move: asWrite(({ row, toPageId, fields }) => {
      if (toPageId === pageId) return { send: () => Promise.resolve(row) }
      const way = `${ids.key(row.id)} ${toPageId}`
      const move =
        moves.get(way) ??
        attempt({ before: row, after: { ...row, ...fields, id: randomId('tmp-') }, toPageId })
      moves.set(way, move)
      return {
        ...move,
        async send(again, asks) {
          const moved = await move.send(again, asks)
          moves.delete(way)
          return moved
        },
      }
    }),
    add: asWrite(({ id, amount, key }) => {
      if (amount === 0) return { send: () => Promise.resolve(null) }
      return keyed({ before: { id } as Row, after: { id } as Row, amount }, key)
    }),
  }
}
