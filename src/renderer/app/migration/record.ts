import { isRecord } from '@/lib/asRecord'
import { readJson, writeJson } from '@/lib/storage'
import type { Space } from '@/workspace/types'

type Ids = Record<string, string>

/** The progress of the migration. It is stored, so that a later attempt creates nothing twice. */
interface MigrationRecord {
  /** The ids on the server, by local id. */
  spaces: Ids
  pages: Ids
  captures: Ids
  /** The number of copied rows, by local page id. */
  rows: Record<string, number>
  /** The local ids of spaces and pages that were created, but do not have their icon, banner, star and lock yet. */
  pending: string[]
  /**
   * The local id of the space or page that is being created. It may exist on the server even if no id has arrived here.
   */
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

/** The message is shown in the middle of a sentence. */
export const storageFullError = () =>
  new Error('There is not enough local storage on this computer to keep track of the copy')

/** Throws if local storage is full: without the record, the next attempt could create everything twice. */
export function writeRecord(record: MigrationRecord): void {
  if (!writeJson(KEY, record)) throw storageFullError()
}

export const isEmpty = ({ spaces, making }: MigrationRecord) =>
  Object.keys(spaces).length === 0 && making === null

/** Returns the part of the record that is still true for the account that is signed in now. */
export function pruneRecord(record: MigrationRecord, tree: readonly Space[]): MigrationRecord {
  const existingIds = new Set(tree.flatMap((space) => [space.id, ...space.pages.map(({ id }) => id)]))
  const onlyExisting = (ids: Ids): Ids =>
    Object.fromEntries(Object.entries(ids).filter(([, id]) => existingIds.has(id)))
  const [spaces, pages] = [onlyExisting(record.spaces), onlyExisting(record.pages)]
  // The record belongs to another account.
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
