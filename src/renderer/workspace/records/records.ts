import { queryOptions } from '@tanstack/react-query'
import { randomId } from '@/lib/ids'
import type { Revert } from '../historyStore'
import type { PageTypeId } from '../types'
import type { FieldKinds } from './fieldKinds'
import { updateLinks } from './updateLinks'
import type { RowRules } from './options'
import { createRowCollection, type Idempotent, type RowCollection } from './rowCollection'
import { keepRows } from './rows'
import { isGone } from './sending/errors'
import { onPage } from './sending/send'
import type { RecordProvider, RecordRow, Mutation } from './types'
import { restProvider, type RestOptions } from './wire/rest'
import type { Wire } from './wire/wireForm'

interface RecordsOptions<Row extends RecordRow> extends RestOptions<Row>, RowRules<Row> {
  /** The page type that keeps these rows. Its id begins the keys of what a tab and this machine keep for them. */
  name: PageTypeId
  /** The page types whose rows these may name: their links follow a row that moves to another page. */
  linksTo: readonly PageTypeId[]
  /** What one row is called, such as “task”. */
  noun: string
  /** Begins the keys of the type's lists in the query cache. */
  key: string
  /** What is left of a row on a copy of its page. */
  copied?: ((row: Row) => Row) | undefined
  /** Clears what else a page began with, when its examples are cleared. */
  clearRest?: ((pageId: string) => Revert) | undefined
  /** Brings it back with them. */
  restoreRest?: ((pageId: string) => Revert) | undefined
}

function listOptions<Row extends RecordRow>(key: string, pageId: string, read: () => Promise<Row[]>) {
  return queryOptions({
    queryKey: [key, pageId],
    queryFn: read,
    structuralSharing: (before, rows): unknown => keepRows(before as Row[] | undefined, rows as Row[]),
  })
}

/** Everything between the interface and the server for one row type. */
export interface Records<Row extends RecordRow> {
  name: PageTypeId
  linksTo: readonly PageTypeId[]
  /** What one row is called. */
  noun: string
  provider: RecordProvider<Row>
  fromWire: (wire: Wire) => Row
  /** What the fields of a row hold. */
  written: FieldKinds
  /** Always the same object for a page. */
  page: (pageId: string) => RowCollection<Row>
  listQuery: (pageId: string) => ReturnType<typeof listOptions<Row>>
  /** Takes up what was left behind for a page that has been deleted, as if only its rows had been. */
  resumeGone: (pageId: string) => Promise<unknown>
  /** For pages that are not on screen. */
  createOn: Mutation<{ pageId: string; row: Row } & Idempotent, Row>
  /** Example rows, tied to no page. */
  sample: () => Promise<Row[]>
  reset: (pageId: string, sample?: boolean) => Promise<void>
  clearRest: RecordsOptions<Row>['clearRest']
  restoreRest: RecordsOptions<Row>['restoreRest']
  copy: (fromPageId: string, toPageId: string) => Promise<void>
}

/** Rows that are only passed on, so that their fields need not be known. */
export type AnyRecords = Records<RecordRow>

export function createRecords<Row extends RecordRow>(options: RecordsOptions<Row>): Records<Row> {
  const { name, linksTo, noun, key, clearRest, restoreRest, copied = (row: Row) => row } = options
  const provider = restProvider(options)
  const pages = new Map<string, RowCollection<Row>>()

  function page(pageId: string): RowCollection<Row> {
    const known = pages.get(pageId)
    if (known) return known
    const made = make(pageId)
    pages.set(pageId, made)
    return made
  }

  const make = (pageId: string, own = provider) =>
    createRowCollection({ ...options, pageId, provider: own, queryKey: [key, pageId], pageOf: page, onMove })

  function onMove(row: Row, toPageId: string, from: string) {
    options.onMove?.(row, toPageId, from)
    return updateLinks(name, from, row.id, toPageId)
  }

  async function sample(): Promise<Row[]> {
    // Every page that takes them makes them its own.
    return (await provider.sample()).map((row) => ({ ...row, id: randomId('tmp-') }))
  }

  return {
    name,
    linksTo,
    noun,
    provider,
    fromWire: options.fromWire,
    written: options.written,
    page,
    listQuery: (pageId) => listOptions(key, pageId, page(pageId).read),
    resumeGone(pageId) {
      const list = async (id: string) => {
        try {
          return await provider.list(id)
        } catch (error) {
          if (id === pageId && isGone(error)) return []
          throw error
        }
      }
      return make(pageId, { ...provider, list }).read()
    },
    createOn: onPage(({ pageId, ...row }) => [page(pageId).createUnseen, row]),
    sample,
    async reset(pageId, withSamples = false) {
      await page(pageId).replace.mutateAsync(withSamples ? await sample() : [])
      const turnRest = withSamples ? restoreRest : clearRest
      turnRest?.(pageId)
    },
    clearRest,
    restoreRest,
    async copy(fromPageId, toPageId) {
      const rows = await provider.list(fromPageId)
      await page(toPageId).replace.mutateAsync(rows.map(copied))
    },
  }
}
