import { ApiError } from '@/lib/server/api'
import { randomId } from '@/lib/ids'
import { queryClient } from '@/lib/queryClient'
import { holds, type RowChange } from './merge/change'
import type { PageParts } from './page'
import { settleRefused } from './sending/refused'
import { same, withRow } from './rows'
import type { RecordRow } from './types'
import type { UnsentChange } from './sending/unsent'
import { insist, isLeftOpen, isNoQuestion, isOvertaken, isRefusal, type Attempt } from './sending/write'

/** New rows are made one after the other, so that the server keeps their order. */
const NEW_ROWS = '+'

/** How often a change is made on what somebody else has left, before it is sent whatever that is. */
const MOST_TRIES = 8

interface Creation<Row> {
  again: boolean
  /** The row as it was sent first, where it has been changed since. */
  first?: Row | undefined
  /** It shows only once the server has it. */
  unseen?: boolean | undefined
  /** The change about which the user will be asked when it is refused: until then the row stays on screen. */
  asks?: object | undefined
  /** The row on another page that it is made of. */
  from?: string | undefined
}

interface OwnChange<Row>
  extends RowChange<Row>, Pick<UnsentChange, 'amount' | 'toPageId' | 'first' | 'isTaken'> {
  /** A new row that shows only once the server has it. */
  unseen?: boolean | undefined
}

/** The changes to single rows of a page. Each outlives the page until the server has taken it. */
export function createRowWrites<Row extends RecordRow>(parts: PageParts<Row>) {
  const { pageId, queryKey, provider, written, toWire, belongings, newFirst } = parts
  const { ids, list, refused, away, rowOf, carryRow, changed } = parts
  /** The keys of new rows that were sent before: the answer may have been lost on its way. */
  const sent = new Set<string>()
  /** What refused changes have written into rows after all. A deletion that was refused after them does not know it. */
  const rewritten = new Map<string, Partial<Row>>()

  /** Only right once the row's earlier writes have settled. */
  function storedId(id: string): string {
    const lost = refused.get(id)
    if (lost) throw lost.reason
    return ids.current(id)
  }

  /** A refused new row as it stands on screen. */
  const waiting = (id: string) => refused.get(id)?.row

  const content = (row: Row) =>
    JSON.stringify({ ...toWire(row), is_sample: undefined, created_at: undefined })

  /** Whether `other` is the new row as the server made it, unheard. One that is known here already is another. */
  function isMade(row: Row, other: Row) {
    const id = ids.current(row.id)
    if (id !== row.id) return other.id === id
    const isTwin = !row.createdAt || row.createdAt === other.createdAt
    return isTwin && ids.key(other.id) === other.id && content(other) === content(row)
  }

  /** `first`: the row as it was sent first, which the server may have made although nobody heard of it. */
  async function make(row: Row, first: Row, key: string, from?: string): Promise<Row> {
    refused.delete(row.id)
    // The server may know the row by the key that it is sent with, but not every server does.
    const known = sent.has(key) && (await provider.list(pageId)).find((other) => isMade(first, other))
    sent.add(key)
    const made = known || (await provider.create(pageId, row, key, from))
    const patch = carryRow(made, first, row)
    const stored =
      Object.keys(patch).length > 0 ? ((await provider.update(pageId, made.id, patch)) ?? made) : made
    return belongings && stored.id !== row.id ? belongings.move(row.id, stored) : stored
  }

  /** `moved`: the row as it lives on elsewhere. */
  async function erase(id: string, moved?: Row) {
    try {
      await provider.delete(pageId, id)
    } catch (error) {
      // Somebody else was faster.
      if (!(error instanceof ApiError && error.status === 404)) throw error
    }
    if (moved) belongings?.move(id, moved)
    else belongings?.remove(id)
  }

  const withStored = (stored: Row | null) => (rows: readonly Row[]) =>
    rows.map((row) => (stored && row.id === stored.id && !same(row, stored) ? stored : row))

  function create(made: Row, key: string, creation: Creation<Row>): Promise<Row> {
    const { again, first = made, unseen, asks, from } = creation
    if (again) sent.add(key)
    const row = waiting(made.id) ?? made
    const isHere = (rows: readonly Row[]) => rows.some((other) => other.id !== row.id && isMade(first, other))
    return list.run({
      after: [ids.key(row.id), NEW_ROWS],
      change: (rows) => (unseen || (again && isHere(rows)) ? rows : withRow(rows, row, newFirst)),
      async send() {
        try {
          return await make(row, first, key, from)
        } catch (reason) {
          // It stays as it is by now: somebody may be typing into it.
          const shown = asks && !unseen && !isNoQuestion(reason) ? rowOf(row.id, list.cached()) : undefined
          refused.set(row.id, { reason, row: shown, change: asks ?? {} })
          throw reason
        }
      },
      land(stored) {
        ids.rename([[row.id, stored.id]])
        return (rows) => {
          // After a reload both may be there: the row that waited, and what the server had made of it unheard.
          const isHere = rows.some(({ id }) => id === stored.id)
          const own = isHere && row.id !== stored.id ? [] : [stored]
          return withRow(
            rows.flatMap((other) => (other.id === row.id ? own : [other])),
            stored,
            newFirst,
          )
        }
      },
      reread: () => false,
    })
  }

  /** Where somebody else was faster, the change is made on what they have left. */
  async function save(row: Row, patchOf: (row: Row) => Partial<Row>, tries = 1): Promise<Row | null> {
    const patch = patchOf(row)
    if (Object.keys(patch).length === 0) return row
    try {
      // One that never agrees would keep the change for ever.
      return await provider.update(pageId, row.id, patch, tries > MOST_TRIES ? undefined : row)
    } catch (error) {
      if (!isOvertaken(error)) throw error
      const now = rowOf(row.id, await provider.list(pageId))
      return now ? save(now, patchOf, tries + 1) : null
    }
  }

  /** A row that waits to be written may itself wait for this, so it goes past them all. */
  async function amend(patchOf: (row: Row) => Partial<Row>) {
    const amended: Row[] = []
    const note = (row: Row) => {
      const patch = carryRow(row, row, patchOf(row))
      if (Object.keys(patch).length > 0) amended.push(row)
      return patch
    }
    try {
      await insist(async () => Promise.all((await provider.list(pageId)).map((row) => save(row, note))))
    } catch (error) {
      // Somebody has deleted the row or its page.
      if (!isRefusal(error)) throw error
    } finally {
      if (amended.length > 0)
        void queryClient.invalidateQueries({ queryKey, exact: true }, { cancelRefetch: false })
    }
  }

  /** `wanted`: it was refused, and the user has it sent again. */
  async function edit(
    before: Partial<Row>,
    after: Partial<Row> & { id: string },
    again: boolean,
    wanted: boolean,
  ) {
    const { id } = after
    const patchOf = (row: Row) => carryRow(row, before, after, !again)
    try {
      return await list.run<Row | null>({
        after: [ids.key(id)],
        change(rows) {
          const row = rowOf(id, rows)
          if (!row) return rows
          const patch = patchOf(row)
          if (again) rewritten.set(ids.key(id), { ...rewritten.get(ids.key(id)), ...patch })
          const edited = changed(row, patch)
          return edited === row ? rows : rows.map((other) => (other === row ? edited : other))
        },
        async send(known) {
          // It goes with the row, whenever that is made.
          const own = waiting(id)
          if (own) return own
          const now = storedId(id)
          const rows = known ?? (again ? await provider.list(pageId) : undefined)
          // Whoever has deleted it may have brought it back.
          const row = rowOf(id, rows) ?? (wanted ? rowOf(id, await provider.list(pageId)) : undefined)
          // What somebody else deleted stays deleted. Who asks for the change hears of it, or the text would be gone.
          if (!row && again && !wanted) return null
          return row ? save(row, patchOf) : provider.update(pageId, now, after)
        },
        land: withStored,
        // One that came back unnoticed is missing on screen.
        reread: (stored) => !stored || !rowOf(id, list.cached()) || Boolean(parts.spreads?.(after, stored)),
      })
    } finally {
      parts.settled?.(after)
    }
  }

  function remove(before: Partial<Row> & { id: string }, again: boolean): Promise<null> {
    const { id } = before
    // Somebody may have written something into it since.
    const mayGo = (row: Row) => !again || holds(row, before, written, rewritten.get(ids.key(id)))
    const lost = refused.get(id)
    const wasAsked = lost?.row !== undefined
    if (lost) {
      lost.row = undefined
      settleRefused(lost.change)
    }
    const removal = list.run({
      after: [ids.key(id)],
      change: (rows) => rows.filter((row) => row.id !== ids.current(id) || !mayGo(row)),
      async send(known) {
        const unmade = refused.get(id)
        // The next start makes a row that has no answer yet, and has to delete it, too.
        if (unmade && !wasAsked && isLeftOpen(unmade.reason)) throw unmade.reason
        // A row that never came to be is gone already.
        if (unmade) return null
        const row = again ? rowOf(id, known ?? (await provider.list(pageId))) : undefined
        if (!again || (row && mayGo(row))) await erase(ids.current(id))
        return null
      },
      reread: () => false,
    })
    return removal.finally(() => parts.settled?.())
  }

  function move(row: Row, copy: Row, toPageId: string, key: string, again: boolean) {
    const target = parts.elsewhere(toPageId)
    return list.run({
      after: [ids.key(row.id)],
      change: (rows) => rows.filter(({ id }) => id !== ids.current(row.id)),
      async send(known) {
        const id = storedId(row.id)
        if (again && !rowOf(id, known ?? (await provider.list(pageId)))) return null
        const made = await target.take(copy, id, key, again)
        // What names the row would lose its link with it.
        await parts.moved?.(made, toPageId, id)
        // The row may have changed since it was last read here, also because what it names has moved.
        const now = rowOf(id, await provider.list(pageId))
        const patch = now ? carryRow(made, row, now) : {}
        const isSame = Object.keys(patch).length === 0
        const moved = isSame ? made : ((await target.update.mutateAsync({ id: made.id, patch })) ?? made)
        belongings?.copy(id, moved)
        await erase(id, moved)
        away.set(id, { copy: moved, pageId: toPageId, isBack: false })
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
    const isNew = !before && after !== null
    const first = (change.first ?? after) as Row
    let rest: Promise<unknown> | undefined
    let wasRefused = false
    const known = (part: typeof before) => part && { ...part, id: ids.current(part.id) }
    const kept = {
      id: key,
      describe() {
        const own = isNew ? waiting(after.id) : undefined
        return {
          id: key,
          list: JSON.stringify(queryKey),
          amount,
          toPageId,
          before: known(before),
          after: known(own ?? after),
          first: own && first,
          isTaken: change.isTaken ?? (rest && true),
        }
      },
      rest: () => rest,
    }
    return {
      async send(again, asks) {
        if (toPageId !== undefined) return move(before as Row, after as Row, toPageId, key, again)
        if (amount !== undefined) return add(after?.id ?? '', amount, key)
        const write = async () => {
          if (change.isTaken) return null
          const asked = asks ? kept : undefined
          if (isNew) return create(after as Row, key, { again, first, unseen: unseen && !again, asks: asked })
          return after ? edit(before as Partial<Row>, after, again, wasRefused) : remove(before as Row, again)
        }
        const result = await write().catch((error: unknown) => {
          wasRefused = true
          throw error
        })
        rest = parts.taken?.({ before, after }, pageId, parts.elsewhere, again)
        return result
      },
      kept,
      drop: () => isNew && waiting(after.id) && void remove(after, false),
      wait(reason) {
        wasRefused = true
        if (isNew) refused.set(after.id, { reason, row: after as Row, change: kept })
      },
    }
  }

  const stored = (id: string) =>
    list.run({ after: [ids.key(id)], send: () => Promise.resolve(storedId(id)), reread: () => false })

  return { attempt, create, stored, amend }
}
