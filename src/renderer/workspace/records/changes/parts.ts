import { carryRow, type Precedence } from '../merge/carryRow'
import { createRowIds, type RowIdStore } from '../ids'
import type { PageOptions } from '../options'
import { createRowList, type RefusedRow, type RowList } from '../rowList'
import type { Origin } from '../sending/origin'
import type { Attempt } from '../sending/send'
import type { RecordRow } from '../types'
import { aboutChange } from './aboutChange'
import { toKept } from './keptChange'
import { rowIdOf, type RowChange } from './rowChange'

/** What all kinds of changes to one page's rows share. */
export interface PageParts<Row extends RecordRow> extends PageOptions<Row> {
  ids: RowIdStore
  list: RowList<Row>
  /** A row by any id that it ever had. */
  rowOf: (id: string, rows: readonly Row[] | undefined) => Row | undefined
  /** The id by which the server knows a row, once its earlier changes have settled. */
  storedId: (id: string) => string
  /**
   * The rows for a change that was made some time ago. `known`: as this page knows them, which may be long ago by the
   * time that the user has it sent again.
   */
  rowsFor: (origin: Origin, known: readonly Row[] | undefined) => Promise<readonly Row[]>
  /** What a change does to the row as it is now. */
  carryRow: (row: Row, before: Partial<Row>, after: Partial<Row>, precedence?: Precedence) => Partial<Row>
  /** The row with a patch and what that brings along; the very same row where there is nothing to patch. */
  changed: (row: Row, patch: Partial<Row>) => Row
  /** New rows that the server refused to make, by their ids. */
  refused: Map<string, RefusedRow<Row>>
  /** Such a row, while it waits on screen for the user to decide. */
  waiting: (id: string) => Row | undefined
  /** What changes that were refused at first have written into rows. A deletion that came after them does not know it. */
  rewritten: Map<string, Partial<Row>>
  /** A change on its way, which outlives the page. `latest`: the change as it is by the time that the page goes. */
  attempt: <Result>(
    change: RowChange<Row>,
    key: string,
    send: Attempt<Result>['send'],
    latest?: () => RowChange<Row>,
  ) => Attempt<Result>
}

export function createParts<Row extends RecordRow>(options: PageOptions<Row>): PageParts<Row> {
  const { pageId, provider, queryKey, written, joins, stamp } = options
  const ids = createRowIds()
  const refused = new Map<string, RefusedRow<Row>>()
  return {
    ...options,
    ids,
    refused,
    list: createRowList<Row>({ ...options, refused }),
    rowOf: (id, rows) => rows?.find((row) => row.id === ids.current(id)),
    storedId(id) {
      const lost = refused.get(id)
      if (lost) throw lost.reason
      return ids.current(id)
    },
    rowsFor: async (origin, known) => (known && origin === 'resumed' ? known : provider.list(pageId)),
    carryRow(row, before, after, precedence) {
      const patch = carryRow(row, before, after, written, precedence)
      return joins ? joins(patch, row, before, after) : patch
    },
    changed(row, patch) {
      if (Object.keys(patch).length === 0) return row
      return { ...row, ...patch, ...stamp?.(row, patch, new Date().toISOString()) }
    },
    waiting: (id) => refused.get(id)?.row,
    rewritten: new Map(),
    attempt: (change, key, send, latest = () => change) => ({
      send,
      taken: (origin) => options.taken?.(change, options, origin),
      kept: {
        id: key,
        list: JSON.stringify(queryKey),
        describe: () => toKept(latest(), ids.current),
        about: () => aboutChange(latest(), options),
        target: () => ids.current(rowIdOf(change) ?? ''),
      },
    }),
  }
}
