import {
  fieldsFingerprint,
  fingerprintOf,
  listFingerprint,
  rowPrecondition,
} from '../../../../shared/fingerprint.ts'
import { fromRuns, toRuns, type Runs } from '../../../../shared/runs.ts'
import { asRecord, isRecord } from '@/lib/asRecord'
import { todayISO } from '@/lib/dates'
import { api } from '@/lib/server/api'
import { readQuery } from '@/lib/server/readQuery'
import { isEqual } from '../rows'
import type { RecordProvider, RecordRow, Turn } from '../types'
import { asId, type Wire, type WireForm } from './wireForm'

/** The path of one row. Throws for an id that would lead to another path. */
export function rowPath(path: string, id: string): string {
  if (id === '' || id === '.' || id === '..') throw new Error(`“${id}” is no row id`)
  return `${path}${encodeURIComponent(id)}/`
}

/**
 * Adds an idempotency key to a path: however often the request is sent, it is applied once. Not every server supports
 * this.
 */
export const withIdempotencyKey = (path: string, key: string | undefined) =>
  key === undefined ? path : `${path}?key=${encodeURIComponent(key)}`

/**
 * Adds today's date, from which the server works out the next task of a repeating one. In the server's time zone it may
 * be another day.
 */
const withToday = (address: string) => `${address}${address.includes('?') ? '&' : '?'}today=${todayISO()}`

const byPage = (path: string, pageId: string) => `${path}?page=${encodeURIComponent(pageId)}`

/** Returns the rows in a response. Some servers send a list, others an object with `results`. */
export function wiresOf(response: unknown): Wire[] {
  const list = asRecord(response)['results'] ?? response
  return Array.isArray(list) ? list.filter(isRecord) : []
}

export interface RestOptions<Row> extends WireForm<Row> {
  /** Such as "/api/tasks/". */
  path: string
  /** The first part of the query keys of these lists. */
  key: string
  /** The key of the rows in the body of a bulk replace. */
  bulkKey: string
  /**
   * The fields of an imported row that only the server writes otherwise. The server accepts them in rows that it does
   * not know yet.
   */
  imported?: ((row: Row) => Wire) | undefined
}

/**
 * In bytes. Up to this size, lists are sent whole: every server accepts that. Longer ones would take too long on a slow
 * connection.
 */
const SHORT_LIST = 100_000

/** Sorts the rows as the server has them: those that were known before, followed by new ones. */
function inRuns<Row>(rows: readonly Row[], order: Runs): Row[] {
  const indexes = fromRuns(order, rows.length)
  if (!indexes) throw new Error('The server has returned an order that does not fit the rows.')
  return indexes.flatMap((index) => rows[index] ?? [])
}

/** Reads and writes rows through the server's REST API. */
export function restProvider<Row extends RecordRow>(options: RestOptions<Row>): RecordProvider<Row> {
  const { path, key, bulkKey, toWire, toWirePatch, fromWire, words, imported } = options

  const rowsOf = (response: unknown): Row[] => wiresOf(response).map(fromWire)

  /** The response behind each list. Its fingerprint tells the server on which state a change was made. */
  const responses = new WeakMap<readonly Row[], unknown>()

  /** Whether the server accepts changes to lists. Other servers need whole lists. */
  let acceptsChanges = false
  const pagesWithShortList = new Set<string>()
  const sendsChanges = (pageId: string) => acceptsChanges && !pagesWithShortList.has(pageId)
  function noteLength(pageId: string, isShort: boolean) {
    if (isShort) pagesWithShortList.add(pageId)
    else pagesWithShortList.delete(pageId)
  }
  const fields = Object.keys(toWire(fromWire({})))

  const wholeRow = (row: Row): Wire => ({ ...toWire(row), ...(row.isImported && imported?.(row)) })

  /**
   * Returns a function that converts a row of `base` to the server's format. If the list has just been read, the rows
   * are exactly as the server has sent them.
   */
  function wireIn(base: readonly Row[]) {
    const wires = new Map(wiresOf(responses.get(base)).map((wire) => [asId(wire['id']), wire]))
    return (row: Row) => wires.get(row.id) ?? toWire(row)
  }

  /** Like `replace`, but sends only what is different in `base`, and gets only what the server has changed. */
  async function change(pageId: string, rows: readonly Row[], base: readonly Row[], turn: Turn | undefined) {
    const known = new Map(base.map((row, index) => [row.id, { row, index }]))
    const patches = new Map<string, Wire>()
    const added: Wire[] = []
    const indexes = rows.map((row) => {
      const before = known.get(row.id)
      if (!before) return base.length + added.push(wholeRow(row)) - 1
      if (row !== before.row) {
        const [from, to] = [toWire(before.row), toWire(row)]
        const changed = fields.filter((field) => !isEqual(from[field], to[field]))
        if (changed.length > 0)
          patches.set(row.id, Object.fromEntries(changed.map((field) => [field, to[field]])))
      }
      return before.index
    })
    const remaining = new Set(indexes)
    const touched = base.filter(({ id }, index) => patches.has(id) || !remaining.has(index))
    const ids = base.map(({ id }) => id)
    const seen = listFingerprint(ids, touched.map(wireIn(base)), fields)
    const response = await api.put<Record<string, Wire[]> & { order: Runs }>(
      `${byPage(`${path}bulk/`, pageId)}&over=${seen}&fields=${fields.join()}${turn ? `&turn=${turn}` : ''}`,
      {
        [bulkKey]: [...[...patches].map(([id, patch]) => ({ ...patch, id })), ...added],
        order: toRuns(indexes),
      },
    )
    const written = new Map((response[bulkKey] ?? []).map(fromWire).map((row) => [row.id, row]))
    const all = base.map((row) => written.get(row.id) ?? row)
    all.push(...[...written.values()].filter(({ id }) => !known.has(id)))
    return inRuns(all, response.order)
  }

  return {
    async list(pageId, containing) {
      const address = byPage(path, pageId)
      if (containing !== undefined)
        return rowsOf(await api.get(`${address}&containing=${encodeURIComponent(containing)}`))
      let isShort = false
      function parse(response: unknown) {
        noteLength(pageId, isShort)
        const rows = rowsOf(response)
        responses.set(rows, response)
        return rows
      }
      function onHeaders(headers: Headers) {
        acceptsChanges = headers.has('Accepts-Changes')
        const size = headers.get('Content-Length')
        isShort = size !== null && Number(size) <= SHORT_LIST
      }
      function applyChanges(known: unknown, response: unknown) {
        const { order, [bulkKey]: changed } = asRecord(response)
        if (!Array.isArray(order)) return response
        isShort = false
        return inRuns([...wiresOf(known), ...wiresOf(changed)], order as unknown as Runs)
      }
      const options = { onHeaders, applyChanges: sendsChanges(pageId) ? applyChanges : undefined }
      return readQuery([key, pageId], address, parse, options)
    },
    async create(pageId, row, idempotencyKey, from, base) {
      // A request with `from` always has a key, so the query string has begun already.
      let address =
        withIdempotencyKey(path, idempotencyKey) +
        (from === undefined ? '' : `&from=${encodeURIComponent(from)}`)
      if (base && acceptsChanges) {
        const original = base.find(({ id }) => id === from)
        const seen = original ? fieldsFingerprint(wireIn(base)(original), fields) : ''
        address += `&over=${seen}&fields=${fields.join()}`
      } else if (base) {
        const original = wiresOf(responses.get(base)).find(({ id }) => asId(id) === from)
        address += `&over=${fingerprintOf(original ?? null)}`
      }
      return fromWire(await api.post(address, { ...toWire(row), page: pageId }))
    },
    async update(_, id, patch, base) {
      const body = toWirePatch(patch)
      const address = rowPath(path, id) + (base ? rowPrecondition(toWire(base), body, words) : '')
      return fromWire(await api.patch(body['status'] === 'done' ? withToday(address) : address, body))
    },
    async delete(_, id) {
      await api.delete(rowPath(path, id))
      return id
    },
    acceptsChanges: () => acceptsChanges,
    sendsChanges,
    async replace(pageId, rows, base, turn) {
      if (base && sendsChanges(pageId)) return change(pageId, rows, base, turn)
      const address = byPage(`${path}bulk/`, pageId) + (turn ? `&turn=${turn}` : '')
      const seen = base && responses.get(base)
      const response = await api.put(seen ? `${address}&over=${fingerprintOf(seen)}` : address, {
        [bulkKey]: rows.map(wholeRow),
      })
      // An import can turn a short list into a long one.
      noteLength(pageId, JSON.stringify(response).length <= SHORT_LIST)
      return rowsOf(response)
    },
    sample: async () => rowsOf(await api.get(`${path}sample/`)),
  }
}
