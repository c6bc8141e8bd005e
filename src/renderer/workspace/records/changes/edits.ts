import { queryClient } from '@/lib/queryClient'
import { randomId } from '@/lib/randomId'
import { retryBase } from '../merge/retryBase'
import { typedWords } from '../merge/typedWords'
import { isEqual } from '../rows'
import { withRetry, isConflict, isRefusal, movedTo } from '../sending/errors'
import { CONFLICT_POLICY } from '../sending/conflictPolicy'
import { refreshRefused } from '../sending/refused'
import type { Attempt } from '../sending/send'
import type { RecordRow } from '../types'
import type { ChangeContext } from './changeContext'
import type { Addition, Edit } from './rowChange'

type PatchOf<Row> = (row: Row) => Partial<Row>

/** How often a change is merged again after a conflict. After that it is sent without a precondition. */
export const MAX_TRIES = 8

/** Puts the stored row into the list. A row that is equal to it stays the same object. */
const withStored =
  <Row extends RecordRow>(stored: Row | null) =>
  (rows: readonly Row[]) =>
    rows.map((row) => (stored && row.id === stored.id && !isEqual(row, stored) ? stored : row))

/** The values that a patch replaces in a row, where they are not those in `before`. */
function replacedBy<Row extends object>(patch: Partial<Row>, row: Row, before: Partial<Row>) {
  const names = (Object.keys(patch) as (keyof Row)[]).filter(
    (name) => name in before && !isEqual(row[name], before[name]),
  )
  return names.length > 0
    ? (Object.fromEntries(names.map((name) => [name, row[name]])) as Partial<Row>)
    : undefined
}

export function createEdits<Row extends RecordRow>(context: ChangeContext<Row>) {
  const { pageId, queryKey, provider, written, affectsOthers } = context
  const { ids, list, rowOf, currentRows, storedId, waiting, ownValues, mergeRow, changed, createAttempt } =
    context

  /** Sends a patch for a row. After a conflict, the patch is computed again from the row as it is by then. */
  async function save(row: Row, patchOf: PatchOf<Row>, page = pageId, tries = 1): Promise<Row | null> {
    const patch = patchOf(row)
    if (Object.keys(patch).length === 0) return row
    try {
      // A server that always reports a conflict would block the change forever.
      return await provider.update(page, row.id, patch, tries > MAX_TRIES ? undefined : row)
    } catch (error) {
      if (!isConflict(error)) return saveWhereMoved(error, patchOf)
      const now = rowOf(row.id, await provider.list(page))
      return now ? save(now, patchOf, page, tries + 1) : saveMissing(row.id, patch, patchOf)
    }
  }

  const saveMissing = (id: string, patch: Partial<Row>, patchOf: PatchOf<Row>) =>
    provider.update(pageId, id, patch).catch((error: unknown) => saveWhereMoved(error, patchOf))

  /**
   * Saves the change on the page to which somebody else has moved the row. Rethrows the error if the row has not moved.
   */
  async function saveWhereMoved(error: unknown, patchOf: PatchOf<Row>): Promise<Row | null> {
    const moved = movedTo(error)
    const row = moved && rowOf(moved.id, await provider.list(moved.page))
    if (!row) throw error
    const stored = await save(row, patchOf, moved.page)
    void queryClient.invalidateQueries({ queryKey: [queryKey[0], moved.page] })
    return stored
  }

  function edit(original: Edit<Row>, key = randomId()): Attempt<Row | null> {
    const change = { ...original }
    const { id, before, after } = change
    const own = ownValues.begin()
    return createAttempt<Row | null>(change, key, (origin) => {
      const policy = CONFLICT_POLICY[origin]
      const isLate = origin !== 'made'
      const rowKey = ids.key(id)
      const earlier = isLate ? [change.replaced ?? {}, ...own.earlier(rowKey)] : []
      const patchOf = (row: Row) => mergeRow(row, retryBase(row, change, earlier, written), after, policy)
      /** The fields that the edit has changed on screen. */
      let shownFields: string[] | undefined
      /** Whether one of these fields has its old value already, since the edit that this one takes back has failed. */
      function takesBackFailed(row: Row) {
        const patch = patchOf(row)
        return shownFields?.some((field) => !(field in patch))
      }
      return list.run<Row | null>({
        after: [rowKey],
        optimistic(rows) {
          const row = rowOf(id, rows)
          if (!row) return rows
          const patch = patchOf(row)
          shownFields ??= Object.keys(patch)
          if (isLate) own.add(rowKey, { ...after, ...patch })
          change.replaced = replacedBy(patch, row, before)
          const edited = changed(row, patch)
          return edited === row ? rows : rows.map((other) => (other === row ? edited : other))
        },
        async send(known) {
          // A refused new row, which waits on screen. The edit is a part of it now, and is sent with it.
          const newRow = waiting(id)
          if (newRow) {
            refreshRefused()
            return newRow
          }
          const now = storedId(id)
          const rows = origin === 'made' ? known : await currentRows(origin, known)
          let row = rowOf(id, rows)
          // If the earlier edit got no response, only the server knows whether it was made.
          if (row && rows === known && takesBackFailed(row)) row = rowOf(id, await provider.list(pageId))
          const patchLatest = (latest: Row) => {
            if (latest !== row) change.over = latest
            return patchOf(latest)
          }
          if (row) return save(row, patchLatest)
          // The row is not in the list any more. A new title may be lost with it, but any other typed text exists only
          // here. It is sent anyway, so that the user gets it back when the server refuses it.
          const words = typedWords(before, { ...after, title: null, name: null }, written)
          return policy.reportsDeletion || words.length > 0 ? saveMissing(now, after, patchLatest) : null
        },
        confirm: withStored,
        // A row that somebody has restored is not on screen yet, and one that somebody has moved to another page still
        // is.
        refetch: (stored) =>
          !stored || !rowOf(stored.id, list.cached()) || Boolean(affectsOthers?.(after, stored)),
      })
    })
  }

  /** Adds to a number that only the server writes, such as the time logged for a task. */
  const addTime = (change: Addition, key = randomId()): Attempt<Row | null> =>
    createAttempt<Row | null>(change, key, () =>
      list.run({
        after: [ids.key(change.id)],
        send: async () => (await context.addTime?.(storedId(change.id), change.amount, key)) ?? null,
        confirm: withStored,
        refetch: () => false,
      }),
    )

  /** Skips the queue: a write that waits there may itself be waiting for this one. */
  async function updateAll(patchOf: PatchOf<Row>, containing?: string): Promise<void> {
    const updatedRows: Row[] = []
    const note = (row: Row) => {
      const patch = mergeRow(row, row, patchOf(row))
      if (Object.keys(patch).length > 0) updatedRows.push(row)
      return patch
    }
    try {
      await withRetry(async () =>
        Promise.all((await provider.list(pageId, containing)).map((row) => save(row, note))),
      )
    } catch (error) {
      // Somebody has deleted the row or its page.
      if (!isRefusal(error)) throw error
    } finally {
      if (updatedRows.length > 0)
        void queryClient.invalidateQueries({ queryKey, exact: true }, { cancelRefetch: false })
    }
  }

  return { edit, addTime, updateAll }
}
