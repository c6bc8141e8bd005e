import { fingerprintOf, rowPrecondition } from '../../../../shared/fingerprint.ts'
import { todayISO } from '@/lib/dates'
import { api } from '@/lib/server/api'
import type { RecordProvider, RecordRow } from '../types'
import { asId, type Wire, type WireForm } from './wireForm'

/** One row's address. An id that would name another address is refused. */
export function rowPath(path: string, id: string): string {
  if (id === '' || id === '.' || id === '..') throw new Error(`“${id}” is no row id`)
  return `${path}${encodeURIComponent(id)}/`
}

/** The address of a request that counts once, however often it is sent. Other servers may ignore the key. */
export const withIdempotencyKey = (path: string, key: string | undefined) =>
  key === undefined ? path : `${path}?key=${encodeURIComponent(key)}`

/** What repeats goes on from today, and the server's calendar may show another day than the one here. */
const withToday = (address: string) => `${address}${address.includes('?') ? '&' : '?'}today=${todayISO()}`

const byPage = (path: string, pageId: string) => `${path}?page=${encodeURIComponent(pageId)}`

export interface RestOptions<Row> extends WireForm<Row> {
  /** "/api/tasks/" */
  path: string
  /** Names the list in the body of a bulk replace. */
  bulkKey: string
  /** What a row from a file brings although only the server writes it. The server takes it for rows that it does not know. */
  imported?: ((row: Row) => Wire) | undefined
}

/** The rows as the server keeps them. */
export function restProvider<Row extends RecordRow>(options: RestOptions<Row>): RecordProvider<Row> {
  const { path, bulkKey, toWire, toWirePatch, fromWire, words, imported } = options

  const wiresOf = (reply: unknown): Wire[] => {
    const list = (reply as { results?: unknown } | null)?.results ?? reply
    return Array.isArray(list) ? (list as Wire[]) : []
  }
  const rowsOf = (reply: unknown): Row[] => wiresOf(reply).map(fromWire)

  /** What the server said when it was asked for a list. */
  const replies = new WeakMap<readonly Row[], unknown>()

  return {
    async list(pageId) {
      const reply = await api.get(byPage(path, pageId))
      const rows = rowsOf(reply)
      replies.set(rows, reply)
      return rows
    },
    async create(pageId, row, key, from, base) {
      // Whatever moves has a key.
      let address =
        withIdempotencyKey(path, key) + (from === undefined ? '' : `&from=${encodeURIComponent(from)}`)
      if (base) {
        const left = wiresOf(replies.get(base)).find(({ id }) => asId(id) === from)
        address += `&over=${fingerprintOf(left ?? null)}`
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
      const seen = base && replies.get(base)
      return rowsOf(
        await api.put(seen ? `${address}&over=${fingerprintOf(seen)}` : address, {
          [bulkKey]: rows.map((row) => ({ ...toWire(row), ...(row.isImported && imported?.(row)) })),
        }),
      )
    },
    sample: async () => rowsOf(await api.get(`${path}sample/`)),
  }
}
