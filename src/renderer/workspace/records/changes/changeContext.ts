import { mergeRow, type Precedence } from '../merge/mergeRow'
import { createRowIds, type RowIdStore } from '../ids'
import type { CollectionOptions } from '../options'
import { createOptimisticList, type RefusedRow, type OptimisticList } from '../optimisticList'
import type { Origin } from '../sending/conflictPolicy'
import type { Attempt } from '../sending/send'
import type { RecordRow } from '../types'
import { summarizeChange } from './summarizeChange'
import { serializeChange } from './serializedChange'
import { rowIdOf, type RowChange } from './rowChange'

/** What all kinds of changes to one page's rows share. */
export interface ChangeContext<Row extends RecordRow> extends CollectionOptions<Row> {
  ids: RowIdStore
  list: OptimisticList<Row>
  /** A row by any id that it ever had. */
  rowOf: (id: string, rows: readonly Row[] | undefined) => Row | undefined
  /** The id by which the server knows a row, once its earlier changes have settled. */
  storedId: (id: string) => string
  /**
   * The rows for a change that was made some time ago. `known`: as this window knows them. When the user has a change
   * sent again, they may be long out of date.
   */
  rowsFor: (origin: Origin, known: readonly Row[] | undefined) => Promise<readonly Row[]>
  /** What a change does to the row as it is now. */
  mergeRow: (row: Row, before: Partial<Row>, after: Partial<Row>, precedence?: Precedence) => Partial<Row>
  /** The row with a patch and what that brings along; the very same row where there is nothing to patch. */
  changed: (row: Row, patch: Partial<Row>) => Row
  /** New rows that the server refused to make, by their ids. */
  refused: Map<string, RefusedRow<Row>>
  /** Such a row, while it waits on screen for the user to decide. */
  waiting: (id: string) => Row | undefined
  /** What changes that were refused at first have written into rows. A deletion that came after them does not know it. */
  rewritten: Map<string, Partial<Row>>
  /** A pending change, which goes into the outbox. `latest`: the change as it is when the window closes. */
  attempt: <Result>(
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
  return {
    ...options,
    ids,
    refused,
    list: createOptimisticList<Row>({ ...options, refused }),
    rowOf: (id, rows) => rows?.find((row) => row.id === ids.current(id)),
    storedId(id) {
      const lost = refused.get(id)
      if (lost) throw lost.reason
      return ids.current(id)
    },
    rowsFor: async (origin, known) => (known && origin === 'resumed' ? known : provider.list(pageId)),
    mergeRow(row, before, after, precedence) {
      const patch = mergeRow(row, before, after, written, precedence)
      return afterMerge ? afterMerge(patch, row, before, after) : patch
    },
    changed(row, patch) {
      if (Object.keys(patch).length === 0) return row
      return { ...row, ...patch, ...stamp?.(row, patch, new Date().toISOString()) }
    },
    waiting: (id) => refused.get(id)?.row,
    rewritten: new Map(),
    attempt: (change, key, send, latest = () => change) => ({
      send,
      onConfirmed: (origin) => options.onConfirmed?.(change, options, origin),
      entry: {
        id: key,
        list: JSON.stringify(queryKey),
        serialize: () => serializeChange(latest(), ids.current),
        summary: () => summarizeChange(latest(), options),
        target: () => ids.current(rowIdOf(change) ?? ''),
      },
    }),
  }
}
