import { ApiError } from '@/lib/api'
import { randomId } from '@/lib/ids'
import { carryRow, holds, type RowChange } from './change'
import type { PageParts } from './page'
import { same } from './rows'
import type { RecordRow } from './types'
import type { UnsentChange } from './unsent'
import type { Attempt } from './write'

/** New rows are made one after the other, so that the server keeps their order. */
const NEW_ROWS = '+'

interface OwnChange<Row> extends RowChange<Row>, Pick<UnsentChange, 'amount' | 'toPageId'> {
  /** A new row that shows only once the server has it. */
  unseen?: boolean | undefined
}

/** The changes to single rows of a page. Each outlives the page until the server has taken it. */
export function createRowWrites<Row extends RecordRow>(parts: PageParts<Row>) {
  const { pageId, queryKey, provider, written, toWire, belongings, newFirst } = parts
  const { ids, list, refused, rowOf, changed } = parts
  /** The keys of new rows that were sent before: the answer may have been lost on its way. */
  const sent = new Set<string>()

  /** Only right once the row's earlier writes have settled. */
  function storedId(id: string): string {
    if (refused.has(id)) throw refused.get(id)
    return ids.current(id)
  }

  const content = (row: Row) =>
    JSON.stringify({ ...toWire(row), is_sample: undefined, created_at: undefined })

  /** Whether `other` is the new row as the server made it, unheard. One that is known here already is another. */
  function isMade(row: Row, other: Row) {
    const id = ids.current(row.id)
    if (id !== row.id) return other.id === id
    const isTwin = !row.createdAt || row.createdAt === other.createdAt
    return isTwin && ids.key(other.id) === other.id && content(other) === content(row)
  }

  async function make(row: Row, key: string): Promise<Row> {
    refused.delete(row.id)
    try {
      // The server may know the row by the key that it is sent with, but not every server does.
      const known = sent.has(key) && (await provider.list(pageId)).find((other) => isMade(row, other))
      sent.add(key)
      const stored = known || (await provider.create(pageId, row, key))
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

  const withRow = (row: Row) => (rows: readonly Row[]) => {
    if (rows.some(({ id }) => id === row.id)) return rows.map((other) => (other.id === row.id ? row : other))
    return newFirst ? [row, ...rows] : [...rows, row]
  }

  const withStored = (stored: Row | null) => (rows: readonly Row[]) =>
    rows.map((row) => (stored && row.id === stored.id && !same(row, stored) ? stored : row))

  /** `unseen`: it shows only once the server has it. */
  function create(row: Row, key: string, again: boolean, unseen = false): Promise<Row> {
    if (again) sent.add(key)
    return list.run({
      after: [ids.key(row.id), NEW_ROWS],
      change: (rows) =>
        unseen || (again && rows.some((other) => isMade(row, other))) ? rows : withRow(row)(rows),
      send: () => make(row, key),
      land(stored) {
        ids.rename([[row.id, stored.id]])
        return withRow(stored)
      },
      reread: () => false,
    })
  }

  async function edit(before: Partial<Row>, after: Partial<Row> & { id: string }, again: boolean) {
    const { id } = after
    const patchOf = (row: Row) => carryRow(row, before, after, written, !again)
    try {
      return await list.run<Row | null>({
        after: [ids.key(id)],
        change(rows) {
          const row = rowOf(id, rows)
          const edited = row && changed(row, patchOf(row))
          return edited === row ? rows : rows.map((other) => (other === row ? (edited as Row) : other))
        },
        async send(known) {
          const now = storedId(id)
          const rows = known ?? (again ? await provider.list(pageId) : undefined)
          const row = rowOf(id, rows)
          // What somebody else deleted stays deleted.
          if (!row && again) return null
          const patch = row ? patchOf(row) : after
          return row && Object.keys(patch).length === 0 ? row : provider.update(pageId, now, patch)
        },
        land: withStored,
        reread: (stored) => !stored || Boolean(parts.spreads?.(after, stored)),
      })
    } finally {
      parts.settled?.(after)
    }
  }

  function remove(before: Partial<Row> & { id: string }, again: boolean) {
    const { id } = before
    // Somebody may have written something into it since.
    const mayGo = (row: Row) => !again || holds(row, before, written)
    return list.run({
      after: [ids.key(id)],
      change: (rows) => rows.filter((row) => row.id !== ids.current(id) || !mayGo(row)),
      async send(known) {
        // A row that never came to be is gone already.
        if (refused.has(id)) return null
        const row = again ? rowOf(id, known ?? (await provider.list(pageId))) : undefined
        if (!again || (row && mayGo(row))) await erase(ids.current(id))
        return null
      },
      reread: () => false,
    })
  }
  function move(row: Row, copy: Row, toPageId: string, key: string, again: boolean) {
    const target = parts.elsewhere(toPageId)
    return list.run({
      after: [ids.key(row.id)],
      change: (rows) => rows.filter(({ id }) => id !== ids.current(row.id)),
      async send(known) {
        const id = storedId(row.id)
        const now = rowOf(id, known ?? (again ? await provider.list(pageId) : undefined))
        if (!now && again) return null
        const made = await target.take(copy, key, again)
        // The row may have changed since its copy was sent first.
        const patch = now ? carryRow(made, copy, now, written) : {}
        const isSame = Object.keys(patch).length === 0
        const moved = isSame ? made : ((await target.update.mutateAsync({ id: made.id, patch })) ?? made)
        belongings?.copy(id, moved)
        await erase(id)
        return moved
      },
      reread: () => false,
    })
  }

  /** Adds to what only the server writes. */
  const add = (id: string, amount: number, key: string) =>
    list.run({
      after: [ids.key(id)],
      send: async () => (await parts.add?.(storedId(id), amount, key)) ?? null,
      land: withStored,
      reread: () => false,
    })

  /** A change to one row, which outlives the page until the server has taken it. */
  function attempt(change: OwnChange<Row>, key = randomId()): Attempt<Row | null> {
    const { before, after, amount, toPageId, unseen } = change
    const known = (part: typeof before) => part && { ...part, id: ids.current(part.id) }
    return {
      send(again) {
        if (toPageId !== undefined) return move(before as Row, after as Row, toPageId, key, again)
        if (amount !== undefined) return add(after?.id ?? '', amount, key)
        if (!before) return create(after as Row, key, again, unseen && !again)
        return after ? edit(before, after, again) : remove(before, again)
      },
      kept: {
        id: key,
        describe: () => ({
          id: key,
          list: JSON.stringify(queryKey),
          amount,
          toPageId,
          before: known(before),
          after: known(after),
        }),
      },
    }
  }

  const stored = (id: string) =>
    list.run({ after: [ids.key(id)], send: () => Promise.resolve(storedId(id)), reread: () => false })

  return { attempt, create, stored }
}
