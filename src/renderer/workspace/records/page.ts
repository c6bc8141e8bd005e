import { ApiError } from '@/lib/api'
import { carry, carryRow, turned, type Change, type WrittenFields } from './change'
import { createRowIds, type RowIdStore } from './ids'
import { createListWrites } from './listWrites'
import { keepRefused } from './refused'
import { inOrder } from './rows'
import type { Patch, RecordProvider, RecordRow, Write } from './types'

/** What this machine keeps under a row's id, such as a picture. */
export interface Belongings<Row> {
  /** Copies it from the id that the row had before, also after its removal; answers the row as it now stands. */
  copy: (fromId: string, row: Row) => Row
  remove: (id: string) => void
}

export interface PageOptions<Row extends RecordRow> {
  pageId: string
  provider: RecordProvider<Row>
  queryKey: readonly string[]
  written: WrittenFields<Row>
  /** What a change brings along until the server's own value is read. */
  stamp?: ((row: Row, patch: Partial<Row>, now: string) => Partial<Row>) | undefined
  /** Runs after a change to a row, taken or refused. */
  settled?: ((patch: Partial<Row>) => void) | undefined
  belongings?: Belongings<Row> | undefined
  /** New rows stand at the top; without it, at the end. */
  newFirst?: boolean | undefined
  /** The rows of another page. */
  elsewhere: (pageId: string) => RecordPage<Row>
}

/** The rows of one page: every read of them and every write to them goes through here. */
export interface RecordPage<Row extends RecordRow> {
  ids: RowIdStore
  /** The rows at this moment, which the screen may not show yet. */
  rows: () => readonly Row[]
  read: () => Promise<Row[]>
  create: Write<Row, Row>
  update: Write<{ id: string; patch: Patch<Row> }, Row | null>
  delete: Write<string, string>
  /** Makes the given rows the page's rows, whatever it holds: for import and clearing. */
  replace: Write<readonly Row[], Row[]>
  /** Makes a change of some time ago on the rows as they are now. Answers what that changes, to be taken back. */
  carry: (change: Change<Row>) => Change<Row>
  /** Two changes as one, whatever somebody else did between them. */
  join: (first: Change<Row>, second: Change<Row>) => Change<Row>
  /** Takes the ids in their new order; rows that the caller does not know yet stay. */
  reorder: Write<readonly string[], Row[]>
  move: Write<{ row: Row; toPageId: string }, Row>
  /** Makes a row that shows only once the server has it. */
  file: (row: Row) => Promise<Row>
  /** Any other write to one row, in its turn. The page is read again when it answers something. */
  write: <Result>(id: string, send: (id: string) => Promise<Result>) => Promise<Result>
}

export function asWrite<Variables, Result>(
  send: (variables: Variables) => Promise<Result>,
): Write<Variables, Result> {
  const mutate: Write<Variables, Result>['mutate'] = (variables, callbacks = {}) => {
    const { onSuccess, onError = (reason) => keepRefused(reason, () => mutate(variables, callbacks)) } =
      callbacks
    void send(variables).then(onSuccess, onError).finally(callbacks.onSettled)
  }
  return { mutateAsync: send, mutate }
}

const NONE: readonly never[] = []

/** New rows are made one after the other, so that the server keeps their order. */
const NEW_ROWS = '+'

export function createPage<Row extends RecordRow>(options: PageOptions<Row>): RecordPage<Row> {
  const { pageId, provider, queryKey, written, stamp, settled, belongings, newFirst, elsewhere } = options
  const ids = createRowIds()
  const list = createListWrites<Row>(queryKey)
  /** Rows that the server refused to make, with its reason. */
  const refused = new Map<string, unknown>()
  /** Rows that another page has while this one could not let go of them: moved again, they must not be there twice. */
  const arrived = new Map<string, Row>()

  /** Only right once the row's earlier writes have settled. */
  function storedId(id: string): string {
    if (refused.has(id)) throw refused.get(id)
    return ids.current(id)
  }

  const rowOf = (id: string, rows = list.cached()) => rows?.find((row) => row.id === ids.current(id))

  function changed(row: Row, patch: Partial<Row>): Row {
    if (Object.keys(patch).length === 0) return row
    return { ...row, ...patch, ...stamp?.(row, patch, new Date().toISOString()) }
  }

  const carried = (rows: readonly Row[], change: Change<Row>) =>
    carry(rows, change, {
      current: ids.current,
      edit: (row, before, after) => changed(row, carryRow(row, before, after, written)),
    })

  const withNew = (row: Row) => (rows: readonly Row[]) => (newFirst ? [row, ...rows] : [...rows, row])

  function without(id: string) {
    return (rows: readonly Row[]) => rows.filter((row) => row.id !== ids.current(id))
  }

  async function make(row: Row): Promise<Row> {
    refused.delete(row.id)
    try {
      const stored = await provider.create(pageId, row)
      if (!belongings || stored.id === row.id) return stored
      // In this order no room is needed for two.
      belongings.remove(row.id)
      return belongings.copy(row.id, stored)
    } catch (error) {
      refused.set(row.id, error)
      throw error
    }
  }

  async function erase(id: string) {
    try {
      await provider.delete(pageId, id)
    } catch (error) {
      // Somebody else was faster.
      if (!(error instanceof ApiError && error.status === 404)) throw error
    }
    belongings?.remove(id)
  }

  /** Changes the whole list, when all other writes have settled. `fresh`: it is read again just before. */
  function put(
    change: (rows: readonly Row[]) => readonly Row[],
    fresh: boolean,
    noteGone?: (rows: readonly Row[]) => void,
  ) {
    let sent: readonly Row[] = []
    return list.run({
      after: 'all',
      change,
      async send() {
        const before = fresh || belongings ? await provider.list(pageId) : []
        sent = change(before)
        if (noteGone) {
          const left = new Set(sent.map(({ id }) => id))
          noteGone(before.filter(({ id }) => !left.has(id)))
        }
        const stored = await provider.replace(pageId, sent)
        // An older list may hold a row that could not be made then.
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
        return () => stored
      },
      reread: () => false,
    })
  }

  function asLastSeen(rows: readonly Row[], seen: readonly Row[]) {
    const left = new Map(seen.map((row) => [row.id, row]))
    const known = rows.map((row) => {
      const id = ids.current(row.id)
      const newer = left.get(id)
      left.delete(id)
      return newer ?? row
    })
    return [...known, ...left.values()]
  }

  const page: RecordPage<Row> = {
    ids,
    rows: () => list.cached() ?? NONE,
    read: () => list.read(() => provider.list(pageId)),

    create: asWrite((row) =>
      list.run({
        after: [ids.key(row.id), NEW_ROWS],
        change: withNew(row),
        send: () => make(row),
        land(stored) {
          ids.rename([[row.id, stored.id]])
          return withNew(stored)
        },
        reread: () => false,
      }),
    ),

    update: asWrite(async ({ id, patch }) => {
      const before = rowOf(id)
      if (typeof patch === 'function' && !before) throw new Error('The row is not known here')
      const fields = typeof patch === 'function' ? patch(before as Row) : patch
      // In lists and maps each entry counts by itself, also when an earlier change is refused.
      const patchOf = (row: Row | undefined) =>
        row && before ? carryRow(row, before, { ...before, ...fields }, written, true) : fields
      try {
        return await list.run({
          after: [ids.key(id)],
          change(rows) {
            const row = rowOf(id, rows)
            return row ? rows.map((other) => (other === row ? changed(row, patchOf(row)) : other)) : rows
          },
          send: async (rows) => provider.update(pageId, storedId(id), patchOf(rowOf(id, rows))),
        })
      } finally {
        settled?.(fields)
      }
    }),

    delete: asWrite((id) =>
      list.run({
        after: [ids.key(id)],
        change: without(id),
        async send() {
          // A row that never came to be is gone already.
          if (refused.has(id)) return id
          await erase(ids.current(id))
          return id
        },
      }),
    ),

    replace: asWrite((rows) => put(() => rows, false)),

    reorder: asWrite((order) => {
      const before = page.rows()
      const change = { before, after: inOrder(before, order.map(ids.current)) }
      return put((rows) => carried(rows, change), true)
    }),

    carry(change) {
      const made = { before: page.rows(), after: page.rows() }
      const send = () =>
        put(
          (rows) => carried(rows, change),
          true,
          // Somebody may have changed them since this page was read.
          (gone) => (made.before = asLastSeen(made.before, gone)),
        )
      asWrite(send).mutate(undefined)
      made.after = page.rows()
      return made
    },

    join: (first, second) => ({ before: carried(second.before, turned(first)), after: second.after }),

    move: asWrite(({ row, toPageId }) =>
      list.run({
        after: [ids.key(row.id)],
        change: without(row.id),
        async send() {
          const id = storedId(row.id)
          if (toPageId === pageId) return row
          const way = `${id} ${toPageId}`
          const earlier = arrived.get(way)
          const isThere = earlier && (await provider.list(toPageId)).some((other) => other.id === earlier.id)
          const moved = isThere ? earlier : await elsewhere(toPageId).file({ ...row, id: `tmp-${id}` })
          arrived.set(way, moved)
          belongings?.copy(id, moved)
          await erase(id)
          arrived.delete(way)
          return moved
        },
      }),
    ),

    file: (row) => list.run({ after: [NEW_ROWS], send: () => provider.create(pageId, row) }),

    write: (id, send) =>
      list.run({
        after: [ids.key(id)],
        send: async () => send(storedId(id)),
        reread: (result) => result !== null,
      }),
  }
  return page
}
