import { isRecord } from '@/lib/asRecord'
import { readJson, writeJson } from '@/lib/storage'
import type { Space } from '@/workspace/types'

type Ids = Record<string, string>

/** How far the copy has got. It outlives every attempt, so that nothing is made twice. */
interface MigrationRecord {
  /** The server's ids, by the local ones. */
  spaces: Ids
  pages: Ids
  captures: Ids
  /** How many rows came to the server, by local page. */
  rows: Record<string, number>
  /** Local spaces and pages that are made, but still lack their icon, banner, star and lock. */
  pending: string[]
  /** The local space or page that was being made: the server may have it without our knowing its id. */
  making: string | null
}

const KEY = 'nuvra:migration-ids'

const map = <Value>(value: unknown) => (isRecord(value) ? { ...value } : {}) as Record<string, Value>

export function readRecord(): MigrationRecord {
  const stored = map<unknown>(readJson(KEY))
  return {
    spaces: map(stored.spaces),
    pages: map(stored.pages),
    captures: map(stored.captures),
    rows: map(stored.rows),
    pending: Array.isArray(stored.pending) ? (stored.pending as string[]) : [],
    making: typeof stored.making === 'string' ? stored.making : null,
  }
}

/** Its words end up in the middle of a sentence. */
export const noRoom = () =>
  new Error('There is not enough local storage on this computer to keep track of the copy')

/** Throws when there is no room: going on without a record could make everything twice. */
export function writeRecord(record: MigrationRecord): void {
  if (!writeJson(KEY, record)) throw noRoom()
}

export const isEmpty = ({ spaces, making }: MigrationRecord) =>
  Object.keys(spaces).length === 0 && making === null

/** What is left of the record on the account that is signed in now. */
export function stillTrue(record: MigrationRecord, tree: readonly Space[]): MigrationRecord {
  const there = new Set(tree.flatMap((space) => [space.id, ...space.pages.map(({ id }) => id)]))
  const kept = (ids: Ids): Ids => Object.fromEntries(Object.entries(ids).filter(([, id]) => there.has(id)))
  const [spaces, pages] = [kept(record.spaces), kept(record.pages)]
  // It tells of another account.
  const foreign = Object.keys(record.spaces).length > 0 && Object.keys(spaces).length === 0
  if (foreign) return { spaces: {}, pages: {}, captures: {}, rows: {}, pending: [], making: null }
  return {
    ...record,
    spaces,
    pages,
    rows: Object.fromEntries(Object.entries(record.rows).filter(([id]) => Object.hasOwn(pages, id))),
    pending: record.pending.filter((id) => Object.hasOwn(pages, id) || Object.hasOwn(spaces, id)),
  }
}
