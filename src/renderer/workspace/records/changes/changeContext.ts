import { editedParts } from '../merge/editedParts'
import { mergeRow, type Precedence } from '../merge/mergeRow'
import { createRowIds, type RowIdStore } from '../ids'
import type { CollectionOptions } from '../options'
import { createOptimisticList, type RefusedRow, type OptimisticList } from '../optimisticList'
import type { Origin } from '../sending/conflictPolicy'
import type { OutboxEntry } from '../sending/outbox'
import { createOwnValues, type OwnValues } from '../sending/ownValues'
import type { Attempt } from '../sending/send'
import type { RecordRow } from '../types'
import { summarizeChange } from './summarizeChange'
import { serializeChange } from './serializedChange'
import { rowIdOf, type RowChange } from './rowChange'

/** The state and the helpers that all kinds of changes to the rows of one page share. */
export interface ChangeContext<Row extends RecordRow> extends CollectionOptions<Row> {
  ids: RowIdStore
  list: OptimisticList<Row>
  /** Finds a row by any id that it ever had. */
  rowOf: (id: string, rows: readonly Row[] | undefined) => Row | undefined
  /**
   * The id by which the server knows a row. Call it once the earlier changes to the row have settled. Throws when the
   * row could not be created.
   */
  storedId: (id: string) => string
  /**
   * The current rows, for a change that was made some time ago. `known`: the rows as this window knows them. They are
   * up to date only at a start, when pending changes are resumed; otherwise the list is read again.
   */
  currentRows: (origin: Origin, known: readonly Row[] | undefined) => Promise<readonly Row[]>
  /** Merges the change from `before` to `after` into a row, and returns the patch that this takes. */
  mergeRow: (row: Row, before: Partial<Row>, after: Partial<Row>, precedence?: Precedence) => Partial<Row>
  /**
   * Applies a patch together with the values that the server will set because of it (see `stamp`). Returns the same
   * object when the patch is empty.
   */
  changed: (row: Row, patch: Partial<Row>) => Row
  /** New rows that could not be created, by their ids. */
  refused: Map<string, RefusedRow<Row>>
  /** The refused new row with this id, while it is on screen and the user has yet to decide about it. */
  waiting: (id: string) => Row | undefined
  /** What this window has written with edits that were sent again, by row key. */
  ownValues: OwnValues
  /** The entry of a change in the outbox. `latest` returns the change as it is when it is stored. */
  createEntry: (id: string, latest: () => RowChange<Row>) => OutboxEntry
  /**
   * Prepares a change for sending, with its entry in the outbox. `latest` returns the change as it is when it is
   * stored.
   */
  createAttempt: <Result>(
    change: RowChange<Row>,
    key: string,
    send: Attempt<Result>['send'],
    latest?: () => RowChange<Row>,
  ) => Attempt<Result>
}

export function createChangeContext<Row extends RecordRow>(
  options: CollectionOptions<Row>,
): ChangeContext<Row> {
  const { pageId, provider, queryKey, written, afterMerge, stamp } = options
  const ids = createRowIds()
  const refused = new Map<string, RefusedRow<Row>>()
  const createEntry = (id: string, latest: () => RowChange<Row>): OutboxEntry => ({
    id,
    list: JSON.stringify(queryKey),
    serialize: () => serializeChange(latest(), ids.current),
    summary: () => summarizeChange(latest(), options),
    target: () => ids.current(rowIdOf(latest()) ?? ''),
  })
  return {
    ...options,
    ids,
    refused,
    list: createOptimisticList<Row>({ ...options, refused }),
    rowOf: (id, rows) => rows?.find((row) => row.id === ids.current(id)),
    storedId(id) {
      const refusal = refused.get(id)
      if (refusal) throw refusal.reason
      return ids.current(id)
    },
    currentRows: async (origin, known) => (known && origin === 'resumed' ? known : provider.list(pageId)),
    mergeRow(row, before, after, precedence) {
      const patch = mergeRow(row, before, after, written, precedence)
      return afterMerge ? afterMerge(patch, row, before, after) : patch
    },
    changed(row, patch) {
      if (Object.keys(patch).length === 0) return row
      return { ...row, ...patch, ...stamp?.(row, patch, new Date().toISOString()) }
    },
    waiting: (id) => refused.get(id)?.row,
    ownValues: createOwnValues(),
    createEntry,
    createAttempt: (change, key, send, latest = () => change) => ({
      send,
      onConfirmed: (origin) => options.onConfirmed?.(change, options, origin),
      entry: {
        ...createEntry(key, latest),
        parts: () => (change.kind === 'edit' ? editedParts(change.before, change.after, written) : []),
      },
      asksAgain: change.kind === 'remove' || change.kind === 'move' || change.kind === 'list',
    }),
  }
}
