import { queryOptions } from '@tanstack/react-query'
import { randomId } from '@/lib/randomId'
import type { Revert } from '../historyStore'
import type { PageTypeId } from '../types'
import type { FieldKinds } from './fieldKinds'
import { updateLinks } from './updateLinks'
import type { RowRules } from './options'
import { createRowCollection, type Idempotent, type RowCollection } from './rowCollection'
import { reuseRows } from './rows'
import { isDeleted } from './sending/errors'
import { onPage } from './sending/send'
import type { RecordProvider, RecordRow, Mutation } from './types'
import { restProvider, type RestOptions } from './wire/rest'
import type { Wire } from './wire/wireForm'

interface RecordsOptions<Row extends RecordRow> extends RestOptions<Row>, RowRules<Row> {
  /** The page type of these rows. Keys of tab state and of local storage begin with it. */
  name: PageTypeId
  /** The page types that these rows may link to. When a linked row moves to another page, the links are updated. */
  linksTo: readonly PageTypeId[]
  /** The word for one row, such as “task”. */
  noun: string
  /** Returns a row for a copy of its page, for example without links that belong to the original. */
  copied?: ((row: Row) => Row) | undefined
  /**
   * Clears the example data of a page that is not in its rows, such as budget limits. Runs when the example rows are
   * cleared.
   */
  clearOtherExamples?: ((pageId: string) => Revert) | undefined
  /** Restores what `clearOtherExamples` has cleared, when the page is filled with examples again. */
  restoreOtherExamples?: ((pageId: string) => Revert) | undefined
}

function listOptions<Row extends RecordRow>(key: string, pageId: string, read: () => Promise<Row[]>) {
  return queryOptions({
    queryKey: [key, pageId],
    queryFn: read,
    structuralSharing: (before, rows): unknown => reuseRows(before as Row[] | undefined, rows as Row[]),
  })
}

/** All access to the rows of one page type. */
export interface Records<Row extends RecordRow> {
  name: PageTypeId
  linksTo: readonly PageTypeId[]
  noun: string
  provider: RecordProvider<Row>
  fromWire: (wire: Wire) => Row
  /** The fields that the interface writes, and what they hold. */
  written: FieldKinds
  /** Returns the same object every time for the same page. */
  page: (pageId: string) => RowCollection<Row>
  listQuery: (pageId: string) => ReturnType<typeof listOptions<Row>>
  /**
   * Sends the stored changes of a page that has been deleted. Its list counts as empty, so they are treated as changes
   * to deleted rows.
   */
  resumeDeleted: (pageId: string) => Promise<unknown>
  /** Creates a row on any page. It shows there only once the server has stored it. */
  createOn: Mutation<{ pageId: string; row: Row } & Idempotent, Row>
  /** Returns example rows for any page. */
  sample: () => Promise<Row[]>
  reset: (pageId: string, sample?: boolean) => Promise<void>
  clearOtherExamples: RecordsOptions<Row>['clearOtherExamples']
  restoreOtherExamples: RecordsOptions<Row>['restoreOtherExamples']
  copy: (fromPageId: string, toPageId: string) => Promise<void>
}

/** For code that handles rows of all types and does not need to know their fields. */
export type AnyRecords = Records<RecordRow>

export function createRecords<Row extends RecordRow>(options: RecordsOptions<Row>): Records<Row> {
  const {
    name,
    linksTo,
    noun,
    key,
    clearOtherExamples,
    restoreOtherExamples,
    copied = (row: Row) => row,
  } = options
  const provider = restProvider(options)
  const pages = new Map<string, RowCollection<Row>>()

  function page(pageId: string): RowCollection<Row> {
    const known = pages.get(pageId)
    if (known) return known
    const created = createCollection(pageId)
    pages.set(pageId, created)
    return created
  }

  const createCollection = (pageId: string, own = provider) =>
    createRowCollection({ ...options, pageId, provider: own, queryKey: [key, pageId], pageOf: page, onMove })

  function onMove(row: Row, toPageId: string, from: string) {
    options.onMove?.(row, toPageId, from)
    return updateLinks(name, from, row.id, toPageId)
  }

  async function sample(): Promise<Row[]> {
    // New ids for every call, since several pages may use the same examples.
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
    resumeDeleted(pageId) {
      const list = async (id: string) => {
        try {
          return await provider.list(id)
        } catch (error) {
          if (id === pageId && isDeleted(error)) return []
          throw error
        }
      }
      return createCollection(pageId, { ...provider, list }).read()
    },
    createOn: onPage(({ pageId, ...row }) => [page(pageId).createUnseen, row]),
    sample,
    async reset(pageId, withSamples = false) {
      await page(pageId).replace.mutateAsync(withSamples ? await sample() : [])
      const updateOtherExamples = withSamples ? restoreOtherExamples : clearOtherExamples
      updateOtherExamples?.(pageId)
    },
    clearOtherExamples,
    restoreOtherExamples,
    async copy(fromPageId, toPageId) {
      const rows = await provider.list(fromPageId)
      await page(toPageId).replace.mutateAsync(rows.map(copied))
    },
  }
}
