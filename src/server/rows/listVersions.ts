import { hash } from 'node:crypto'
import { toRuns } from '../../shared/runs.ts'
import { changesJson, jsonList } from './changeList.ts'
import type { RowType } from './type.ts'

/**
 * Whether a list of this size, in bytes, is worth the work. Huge ones would take too much memory, and no window can read
 * them.
 */
export const isLong = (size: number) => size >= 100_000 && size <= 2 ** 28

/** In bytes, for all versions together. */
const MAX_MEMORY = 16 * 2 ** 20
const memoryOf = (rows: BigUint64Array | undefined) => (rows ? rows.byteLength + 500 : 0)

/**
 * Remembers the long lists that clients have read, as a hash of each row. A client that names the list that it has (by
 * its ETag) then gets only the rows that are different now. If that list has been forgotten, the client gets all rows.
 */
export function createListVersions() {
  /** By ETag. The one that was used last is at the end. */
  const versions = new Map<string, BigUint64Array>()
  let memory = 0

  function forget(etag: string) {
    memory -= memoryOf(versions.get(etag))
    versions.delete(etag)
  }

  function remember(etag: string, rows: BigUint64Array) {
    forget(etag)
    versions.set(etag, rows)
    memory += memoryOf(rows)
    for (const oldest of versions.keys()) {
      if (memory <= MAX_MEMORY || oldest === etag) break
      forget(oldest)
    }
  }

  /**
   * Returns the response for a list and its ETag. `rows` is the JSON of each row. `since` is the ETag of the list that
   * the client has.
   */
  return (type: RowType, rows: readonly Buffer[], since: string | undefined) => {
    const hashes = BigUint64Array.from(rows, (row) => hash('sha1', row, 'buffer').readBigUInt64LE())
    const etag = hash('sha1', new Uint8Array(hashes.buffer), 'base64url')
    const known = versions.get(since ?? '')
    remember(etag, hashes)
    if (!known) return { etag, json: jsonList(rows) }
    const indexes = new Map(Array.from(known, (row, index) => [row, index]))
    const changed: Buffer[] = []
    const order = rows.map((row, at) => indexes.get(hashes[at] ?? 0n) ?? known.length + changed.push(row) - 1)
    return { etag, json: changesJson(type, changed, toRuns(order)) }
  }
}
