import { fingerprintOf, rowPrecondition } from '../../../../shared/fingerprint.ts'
import { asRecord, isRecord } from '@/lib/asRecord'
import { todayISO } from '@/lib/dates'
import { api } from '@/lib/server/api'
import { readQuery } from '@/lib/server/readQuery'
import type { RecordProvider, RecordRow } from '../types'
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

/** Reads and writes rows through the server's REST API. */
export function restProvider<Row extends RecordRow>(options: RestOptions<Row>): RecordProvider<Row> {
  const { path, key, bulkKey, toWire, toWirePatch, fromWire, words, imported } = options

  const rowsOf = (response: unknown): Row[] => wiresOf(response).map(fromWire)

  /** The response behind each list. Its fingerprint tells the server on which state a change was made. */
  const responses = new WeakMap<readonly Row[], unknown>()

  return {
    list: (pageId) =>
      readQuery([key, pageId], byPage(path, pageId), (response) => {
        const rows = rowsOf(response)
        responses.set(rows, response)
        return rows
      }),
    async create(pageId, row, idempotencyKey, from, base) {
      // A request with `from` always has a key, so the query string has begun already.
      let address =
        withIdempotencyKey(path, idempotencyKey) +
        (from === undefined ? '' : `&from=${encodeURIComponent(from)}`)
      if (base) {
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
    async replace(pageId, rows, base, turn) {
      const address = byPage(`${path}bulk/`, pageId) + (turn ? `&turn=${turn}` : '')
      const seen = base && responses.get(base)
      return rowsOf(
        await api.put(seen ? `${address}&over=${fingerprintOf(seen)}` : address, {
          [bulkKey]: rows.map((row) => ({ ...toWire(row), ...(row.isImported && imported?.(row)) })),
        }),
      )
    },
    sample: async () => rowsOf(await api.get(`${path}sample/`)),
  }
}
